/*
 * Simulates a camera with a fisheye lens that can straighten its own picture. The raw picture of a
 * painted room is made once, at the first Open; each Read then either remaps it through a table of
 * pixel places or cuts and scales it. Settings are kept as text under a mutex, and the camera's
 * thread takes them over in Read when `Regen` has been written since the last time or the camera
 * was opened anew. In rays, y points along the lens's axis, x to the side and z up, and pictures
 * start with the bottom row.
 */
#include "game/tracking/camera/fisheye_camera.h"

#include <charconv>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <opencv2/imgproc.hpp>

#include "engine/base/clock.h"
#include "engine/base/format.h"
#include "game/tracking/camera/camera.h"
#include "game/tracking/framing/dewarp.h"

namespace Lumora {

using engine::vec2, engine::vec3;

// ---- geometry

void FisheyeProjection::Fields(engine::FieldList& f) {
    FIELDS(f, width, height, radius, pitch, yaw, roll, fov, zoom, offsetX, offsetY, fisheyeFov, inputWidth,
           inputHeight);
}

vec3 FisheyeProjection::RayAt(vec2 pixel) const {
    // Zoom divides the tangent of half the angle, not the angle: 90 degrees at zoom 2 become about
    // 53, which shows everything twice as large.
    const float zoomedFov = 2 * glm::degrees(std::atan(std::tan(glm::radians(fov) / 2) / zoom));
    return DewarpUtils::CameraRayFromPerspective(pixel, width, height, zoomedFov, pitch, yaw, roll);
}

static vec2 LensMiddle(const FisheyeProjection& view) {
    return vec2(view.inputWidth, view.inputHeight) / 2.f + vec2(view.offsetX, view.offsetY);
}

// The further a ray leads away from the lens's axis, the further out it lies, evenly.
vec2 FisheyeProjection::RawPixel(vec3 ray) const {
    const float aside = std::hypot(ray.x, ray.z);
    // A ray along the axis has no direction sideways, and the division by `aside` below would
    // fail.
    if (aside == 0) return LensMiddle(*this);
    // With a radius of 2024 and 180 degrees, a ray 45 degrees off the axis lies 1012 pixels from
    // the lens's middle. Only the ray's direction matters, not its length.
    const float distance = radius * glm::degrees(std::atan2(aside, ray.y)) / (fisheyeFov / 2);
    return LensMiddle(*this) + vec2(ray.x, ray.z) * (distance / aside);
}

// The inverse of RawPixel: the distance from the lens's middle gives the angle off the axis, and
// the result has length 1. At the circle's edge with 180 degrees, the ray points straight sideways
// and y is 0.
static vec3 RayOfRawPixel(const FisheyeProjection& view, vec2 pixel) {
    const vec2 from = pixel - LensMiddle(view);
    const float distance = glm::length(from);
    if (distance == 0) return {0, 1, 0};
    const float angle = glm::radians(distance / view.radius * view.fisheyeFov / 2);
    const vec2 aside = from * (std::sin(angle) / distance);
    return {aside.x, std::cos(angle), aside.y};
}

// ---- the room: a cube, in whose open side the camera stands

// Its paper, unfolded: the wall ahead reaches from -1 to 1, the other four lie around it.
static vec2 OnPaper(vec3 ray) {
    const vec2 across(ray.x, ray.z);
    const float side = std::max(std::abs(ray.x), std::abs(ray.z));
    // The ray hits the wall ahead; dividing by y carries it to the plane at distance 1.
    if (ray.y >= side) return across / ray.y;
    const vec2 onWall = across / side;
    const float away = 2 - ray.y / side;  // 1 where it meets the wall ahead, 2 beside the camera
    // Only the coordinate that leads to the wall is stretched. The ray (1, 0.5, 0) meets the right
    // wall halfway along, at (1.5, 0). The four corners of the paper are thus never looked up for
    // rays that lead forward.
    return std::abs(ray.x) >= std::abs(ray.z) ? vec2(onWall.x * away, onWall.y) : vec2(onWall.x, onWall.y * away);
}

static cv::Mat DrawPaper() {
    // The paper spans -2 to 2 in OnPaper's measure, so its 12 squares in a row are 3 for one side
    // wall, 6 for the wall ahead and 3 for the other. Change the count only to another multiple of
    // 4, or the walls' edges no longer fall between squares.
    constexpr int count = 12, size = 170;  // squares in a row, and pixels of each
    cv::Mat paper(count * size, count * size, CV_8UC4);
    for (int row = 0; row < count; ++row)
        for (int column = 0; column < count; ++column) {
            const bool isLeft = column < count / 4, isRight = column >= count * 3 / 4;
            const bool isCeiling = row < count / 4, isFloor = row >= count * 3 / 4;
            cv::Scalar color = isLeft      ? cv::Scalar(30, 132, 150)
                               : isRight   ? cv::Scalar(168, 58, 106)
                               : isCeiling ? cv::Scalar(104, 108, 156)
                               : isFloor   ? cv::Scalar(140, 112, 44)
                                           : cv::Scalar(84, 62, 200);
            if ((row + column) % 2) color *= .62;
            // The colours above leave the fourth channel at 0, so it is made opaque here.
            color[3] = 255;
            const cv::Rect square(column * size, row * size, size, size);
            cv::rectangle(paper, square, color, cv::FILLED);
            const std::string number = std::to_string(row * count + column + 1);
            const cv::Size text = cv::getTextSize(number, cv::FONT_HERSHEY_DUPLEX, 2.2, 5, nullptr);
            // putText wants the lower left corner of the text, so half the text's height is added
            // to the middle, not taken away.
            cv::putText(paper, number, square.tl() + cv::Point((size - text.width) / 2, (size + text.height) / 2),
                        cv::FONT_HERSHEY_DUPLEX, 2.2, cv::Scalar::all(255), 5, cv::LINE_AA);
        }
    // This has to follow the drawing, as putText writes upright only with the top row first.
    cv::flip(paper, paper, 0);  // the bottom row comes first
    return paper;
}

// Works backwards: for each pixel of the picture it finds the ray, and for the ray the place on
// the paper, which remap then samples.
static cv::Mat TakeRawPicture(const FisheyeProjection& lens, cv::Size size) {
    const cv::Mat paper = DrawPaper();
    cv::Mat places(size, CV_32FC2), picture;
    const vec2 pixel = vec2(lens.inputWidth, lens.inputHeight) / vec2(size.width, size.height);
    places.forEach<cv::Vec2f>([&](cv::Vec2f& place, const int* at) {
        const vec3 ray = RayOfRawPixel(lens, (vec2(at[1], at[0]) + .5f) * pixel);
        // Turns -2 to 2 into 0 to 2040 pixels. The half is taken off because remap counts from the
        // middle of pixels: 0 becomes 1019.5.
        const vec2 onPaper = (OnPaper(ray) + 2.f) / 4.f * float(paper.cols) - .5f;
        // Rays that don't lead forward get a place far enough off the paper to come out as the
        // black border.
        place = ray.y > 0 ? cv::Vec2f(onPaper.x, onPaper.y) : cv::Vec2f(-9, -9);
    });
    cv::remap(paper, picture, places, {}, cv::INTER_LINEAR, cv::BORDER_CONSTANT, {0, 0, 0, 255});
    return picture;
}

// ---- properties

static constexpr std::pair<DewarpProperty, std::string_view> furtherNames[] = {
    {DewarpProperty::UseDewarp, "vendor.dewarp.enable"}, {DewarpProperty::DewarpMode, "vendor.dewarp.mode"},
    {DewarpProperty::Regen, "vendor.dewarp.regen"},      {DewarpProperty::MeshPath, "vendor.dewarp.mesh"},
    {DewarpProperty::Ready, "vendor.dewarp.ready"},      {DewarpProperty::Linear, "vendor.dewarp.linear"},
    {DewarpProperty::DPTZ, "vendor.dewarp.dptz"}};

// The table is asked first in both directions, so a name found here leads back to the same
// property.
std::string_view SyspropName(DewarpProperty property) {
    for (auto& [known, name] : furtherNames)
        if (known == property) return name;
    return ToPropertyString(property);
}
DewarpProperty FromSyspropName(std::string_view name) {
    for (auto& [known, knownName] : furtherNames)
        if (knownName == name) return known;
    return FromPropertyString(name);
}

static const FisheyeProjection& Lens() {
    // What isn't named keeps its default, such as the raw size of 4048 by 3040. The radius is more
    // than half that width, so the lens's circle is cut off at the sides.
    static const FisheyeProjection lens{.radius = 2370, .fov = 140, .offsetY = -100};
    return lens;
}

FisheyeCamera::FisheyeCamera() {
    name = "Fisheye camera";
    fieldOfView = Lens().fov;
    specifications = {{1440, 1080, 30}, {1280, 720, 30}};
    const std::pair<DewarpProperty, float> values[] = {
        {DewarpProperty::Radius, Lens().radius},   {DewarpProperty::OffsetX, Lens().offsetX},
        {DewarpProperty::OffsetY, Lens().offsetY}, {DewarpProperty::FisheyeFov, Lens().fisheyeFov},
        {DewarpProperty::Fov, Lens().fov},         {DewarpProperty::Zoom, Lens().zoom}};
    // Storing the lens's own numbers lets programs read them back and gives PrepareStraightening a
    // radius and a zoom to divide by before anyone sets them. Pitch, yaw and roll are left out, as
    // a missing property counts as 0.
    for (auto& [property, value] : values) SetDewarpParam(property, value);
    SetSysprop(DewarpProperty::Ready, "true");
    SetSysprop(DewarpProperty::Regen, "0");
}

std::string FisheyeCamera::GetSysprop(DewarpProperty property, const std::string& fallback) const {
    std::lock_guard lock(mutex_);
    const auto found = properties_.find(property);
    return found == properties_.end() ? fallback : found->second;
}
void FisheyeCamera::SetSysprop(DewarpProperty property, const std::string& value) {
    std::lock_guard lock(mutex_);
    properties_[property] = value;
    // Writes are counted, not compared, so writing the same value again is a wish too.
    if (property == DewarpProperty::Regen) ++wishes_;
}

void FisheyeCamera::SetDewarpParam(DewarpProperty property, float value) {
    SetSysprop(property, engine::ToText(value));
}
float FisheyeCamera::GetDewarpParam(DewarpProperty property) {
    const std::string text = GetSysprop(property, "");
    float value = 0;  // also of what is no number
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}
void FisheyeCamera::SetDewarpActive(bool isActive) {
    SetSysprop(DewarpProperty::UseDewarp, isActive ? "true" : "false");
}
bool FisheyeCamera::ApplyDewarpSetting(std::function<void()> applied) {
    {
        // The callback must be in the list before `Regen` is written, or the camera's thread could
        // follow the wish without finding it. The lock ends first because SetSysprop takes the
        // same mutex, which can't be locked twice by one thread.
        std::lock_guard lock(mutex_);
        applied_.push_back(std::move(applied));
    }
    SetSysprop(DewarpProperty::Regen, GetSysprop(DewarpProperty::Regen, "") == "0" ? "1" : "0");
    return true;
}

// ---- pictures

void FisheyeCamera::Open(const CameraSpecification& wanted) {
    specification_ = wanted;
    nextTime_ = engine::CurrentClock().SteadySeconds();
    // Makes the next Read follow the properties even without a new wish, since the table of places
    // must fit the size that is asked for now.
    followedWishes_.reset();
    if (raw_.empty()) raw_ = TakeRawPicture(Lens(), {1440, 1080});
}

void FisheyeCamera::FollowProperties() {
    std::vector<std::function<void()>> applied;
    {
        std::lock_guard lock(mutex_);
        if (followedWishes_ == wishes_) return;
        // The count is noted before the properties are read. A wish that comes in between raises
        // it again and is followed at the next Read.
        followedWishes_ = wishes_;
        // The callbacks are taken out under the lock but called without it, and only once the
        // table is ready, so they may get and set properties themselves.
        applied = std::exchange(applied_, {});
    }
    isStraight_ = GetSysprop(DewarpProperty::UseDewarp, "") == "true";
    if (isStraight_) PrepareStraightening();
    for (auto& tell : applied)
        if (tell) tell();
}

void FisheyeCamera::PrepareStraightening() {
    const auto value = [this](DewarpProperty property) { return GetDewarpParam(property); };
    const FisheyeProjection view{.width = float(specification_.width),
                                 .height = float(specification_.height),
                                 .radius = value(DewarpProperty::Radius),
                                 .pitch = value(DewarpProperty::Pitch),
                                 .yaw = value(DewarpProperty::Yaw),
                                 .roll = value(DewarpProperty::Roll),
                                 .fov = value(DewarpProperty::Fov),
                                 .zoom = value(DewarpProperty::Zoom),
                                 .offsetX = value(DewarpProperty::OffsetX),
                                 .offsetY = value(DewarpProperty::OffsetY),
                                 .fisheyeFov = value(DewarpProperty::FisheyeFov)};
    // Rays change evenly from pixel to pixel, so three corners tell all of them.
    const vec3 first = view.RayAt({.5f, .5f});
    // The steps for one column and one row. They can simply be added up because RawPixel doesn't
    // need rays of length 1.
    const vec3 right = view.RayAt({1.5f, .5f}) - first, up = view.RayAt({.5f, 1.5f}) - first;
    // The projection reckons in 4048 by 3040 pixels while raw_ is smaller: at 1440 columns, x =
    // 2024 becomes 720, and 719.5 counted from the middle of pixels.
    const vec2 scale = vec2(raw_.cols, raw_.rows) / vec2(view.inputWidth, view.inputHeight);
    rawPixels_.create(specification_.height, specification_.width, CV_32FC2);
    rawPixels_.forEach<cv::Vec2f>([&](cv::Vec2f& place, const int* at) {
        const vec2 pixel = view.RawPixel(first + right * float(at[1]) + up * float(at[0])) * scale - .5f;
        place = {pixel.x, pixel.y};
    });
}

bool FisheyeCamera::Read(cv::Mat& frame, const StopSignal& stop) {
    if (!stop.WaitUntil(nextTime_)) return false;
    // The next picture is due one interval later, or at once if that time has passed. Lost time is
    // not made up with a burst of pictures.
    nextTime_ = std::max(nextTime_ + 1. / specification_.fps, engine::CurrentClock().SteadySeconds());
    FollowProperties();
    if (isStraight_) {
        cv::remap(raw_, frame, rawPixels_, {}, cv::INTER_LINEAR, cv::BORDER_CONSTANT, {0, 0, 0, 255});
        return true;
    }
    // Flatter pictures leave out what is above and below.
    const int height = std::min(raw_.rows, raw_.cols * specification_.height / specification_.width);
    // For 1280 by 720, 810 of the 1080 rows are kept and 135 are cut off on either side. For 1440
    // by 1080 all of them stay.
    const cv::Rect shown(0, (raw_.rows - height) / 2, raw_.cols, height);
    cv::resize(raw_(shown), frame, {specification_.width, specification_.height});
    return true;
}

FisheyeCamera* FindFisheyeCamera() {
    for (int i = 0; i < DeviceQuery::CameraDeviceCount(); ++i)
        if (auto* found = dynamic_cast<FisheyeCamera*>(DeviceQuery::QueryCameraDevice(i)->source.get())) return found;
    return nullptr;
}

}  // namespace Lumora
