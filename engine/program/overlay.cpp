#include "engine/program/overlay.h"

#include <numeric>

#include "engine/base/format.h"
#include "engine/input/input.h"
#include "engine/program/pictures.h"
#include "engine/sound/sound.h"
#include "engine/ui/canvas.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"

template struct engine::Registered<engine::Overlay>;

namespace engine {

void AddOverlay(World& world) {
    Node& node = world.Root().AddChild("developer");
    node.keep = true;
    node.Add<Canvas>().sortingOrder = 10000;
    node.Add<CanvasGroup>().blocksRaycasts = false;
    node.Add<Overlay>();
}

void Overlay::OnCreate() {
    panel_ = GetNode().AddChild("panel");
    panel_->anchorMax = panel_->pivot = {1, 1};
    panel_->Add<Shape>().color = {.03f, .03f, .1f, .8f};
    Node& text = panel_->AddChild("text");
    text.anchorMin = {0, 0};
    text.anchorMax = {1, 1};
    text.size = vec2(-24);  // the margins
    text_ = text.Add<Text>();
    text_->size = 8;
    text_->place = TextPlace::Top;
    text_->wrap = text_->tags = false;
    Show(Page::None);
}

void Overlay::Show(Page page) {
    page_ = page_ == page ? Page::None : page;
    panel_->SetActive(page_ != Page::None);
    constexpr float strip = 62;  // units: three lines at the top, so that one sees what makes the game slow
    const bool isLong = page_ == Page::Objects;
    panel_->anchorMin = {0, isLong ? 0 : 1};
    panel_->size = {0, isLong ? 0 : strip};
    firstLine_ = 0;
}

void Overlay::OnUpdate() {
    const Input& input = Inputs();
    if (input.WentDown(Key::F1)) Show(Page::FrameTimes);
    if (input.WentDown(Key::F2)) Show(Page::Objects);
    if (input.WentDown(Key::F3)) Show(Page::SoundClock);
    if (input.WentDown(Key::PageDown)) firstLine_ += 20;
    if (input.WentDown(Key::PageUp)) firstLine_ = std::max(firstLine_ - 20, 0);
    switch (page_) {
        case Page::None:
            break;
        case Page::FrameTimes:
            text_->text = FrameTimesPage();
            break;
        case Page::Objects:
            text_->text = ObjectsPage();
            break;
        case Page::SoundClock:
            text_->text = SoundClockPage();
            break;
    }
}

// "mean 3.1 ms, 99 % within 4.0 ms, longest 9.2 ms"
static std::string Summarize(std::vector<float> seconds) {
    if (seconds.empty()) return "nothing yet";
    std::sort(seconds.begin(), seconds.end());
    auto text = [](double s) { return NumberText(std::round(s * 1e5) / 100) + " ms"; };
    const double mean = std::accumulate(seconds.begin(), seconds.end(), 0.) / double(seconds.size());
    return Format("mean {0}, 99 % within {1}, longest {2}", text(mean), text(seconds[(seconds.size() - 1) * 99 / 100]),
                  text(seconds.back()));
}

std::string Overlay::FrameTimesPage() {
    std::vector<float> whole, work;
    for (const PictureTime& time : ShownPictures().Recent()) {
        whole.push_back(time.whole);
        work.push_back(time.work);
    }
    return Format("The last {0} pictures\nfrom one to the next: {1}\nwork of the main thread: {2}", whole.size(),
                  Summarize(whole), Summarize(work));
}

static void ListTree(const Node& node, int depth, std::vector<std::string>& lines) {
    std::string line(size_t(depth) * 4, ' ');
    line += node.name + (node.IsActive() ? "" : " (off)");
    for (auto& component : node.Components())
        line += std::string(component == node.Components().front() ? ": " : ", ") + std::string(component->type->name) +
                (component->IsEnabled() ? "" : " (off)");
    lines.push_back(line);
    for (auto& child : node.Children()) ListTree(*child, depth + 1, lines);
}

std::string Overlay::ObjectsPage() {
    std::vector<std::string> lines;
    for (auto& child : GetNode().GetWorld()->Root().Children())
        if (child.get() != &GetNode()) ListTree(*child, 0, lines);
    firstLine_ = std::clamp(firstLine_, 0, std::max(int(lines.size()) - 1, 0));
    std::string page = Format("{0} objects, from number {1}\n\n", lines.size(), firstLine_ + 1);
    for (size_t i = size_t(firstLine_); i < lines.size() && i < size_t(firstLine_) + 38; ++i) page += lines[i] + "\n";
    return page;
}

std::string Overlay::SoundClockPage() {
    if (Sounds().IsSilent()) return "There is no sound device: the sound follows the frame loop exactly.";
    const DeviceClock& clock = Sounds().Clock();
    const uint32_t blocks = clock.Blocks(), count = std::min(blocks, 1000u);
    std::vector<float> lateness;
    for (uint32_t i = blocks - count; i != blocks; ++i) lateness.push_back(std::fabs(clock.Lateness(i)));
    return Format("How late the sound device asked for its last {0} blocks: {1}", count, Summarize(lateness));
}

}  // namespace engine
