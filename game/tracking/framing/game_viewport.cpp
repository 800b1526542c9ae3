/*
 * Each detection goes through HandleDetection, which adds the players' chest positions and sizes
 * to short histories, averages them, estimates a viewport that leaves the wanted room around the
 * players, and checks where they stand. The estimate is only a goal: Update glides the real
 * viewport towards it frame by frame, so the picture moves smoothly between detections.
 * SetCvDetectionManager provides the detections, and InitiateTracking sizes the per-player lists
 * and places a first viewport, so both must have run before Update. Averages are shares of the
 * frame, while viewports are pixels of the raw frame, with y growing upwards.
 */
#include "game/tracking/framing/game_viewport.h"

#include "engine/base/log.h"
#include "engine/base/smooth_damp.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/global_options.h"
#include "game/tracking/numeric.h"

namespace Lumora {

using engine::vec2;
using Violation = GameViewportController::RequirementViolation;

// Returned as doubles so that divisions by it aren't integer divisions.
static cv::Size2d ConfiguredResolution() {
    const Resolution& resolution = GlobalOptions::Shared().frameResolution;
    return cv::Size2d(resolution.width, resolution.height);
}

// ---- What a game wants ----

void GameViewportController::SetSpaces(const GameViewportConfig& spaces) {
    targetSpaceBelowCenter = spaces.targetSpaceBelowCenter;
    targetSpaceAboveCenter = spaces.targetSpaceAboveCenter;
    targetHorizontalSpaceFromCenter = spaces.targetHorizontalSpaceFromCenter;
    minSpaceBelowCenter = spaces.minSpaceBelowCenter;
    minSpaceAboveCenter = spaces.minSpaceAboveCenter;
    minHorizontalSpaceFromCenter = spaces.minHorizontalSpaceFromCenter;
}

// Replaces the spaces and the limits set below, but leaves the other settings, such as
// trackHorizontally and maxHeight, as they were.
void GameViewportController::ConfigureForHalfBody() {
    SetSpaces({.targetSpaceBelowCenter = 24,
               .targetSpaceAboveCenter = 28,
               .targetHorizontalSpaceFromCenter = 24,
               .minSpaceBelowCenter = 12,
               .minSpaceAboveCenter = 14,
               .minHorizontalSpaceFromCenter = 24});
    reportNotObservedViolation = true;
    minHorizontalSpaceBetweenPlayers = 0;
    maxHorizontalSpaceBetweenPlayers = 56;
    // On a frame 1080 pixels high this is 3.24 pixels per inch; a player who appears smaller is
    // TooFarAway.
    minFpi = 0.003f;
    maxPpiRatioBetweenPlayers = 1.4f;
}

// Must start from the half body, which would otherwise overwrite the two larger spaces. Together
// with the 28 inches above, the target grows from 52 to 84 inches of height.
void GameViewportController::ConfigureForFullBody() {
    ConfigureForHalfBody();
    targetSpaceBelowCenter = 56;
    minSpaceBelowCenter = 28;
}

// A single space other than 0 counts as set by code. On the early return trackHorizontally stays
// untouched too, since it is copied along with the spaces.
void GameViewportController::ConfigureFromInspectorIfNeeded(const GameViewportConfig& config) {
    const bool isSetByCode = targetSpaceBelowCenter || targetSpaceAboveCenter || targetHorizontalSpaceFromCenter ||
                             minSpaceBelowCenter || minSpaceAboveCenter || minHorizontalSpaceFromCenter;
    if (isSetByCode && !config.overridePreviouslySetValues) return;
    SetSpaces(config);
    trackHorizontally = config.trackHorizontally;
}

// ---- Start and stop ----

void GameViewportController::SetCvDetectionManager(CvDetectionManager& manager) {
    engine::LogInfo("GVP Subscribing to capturePoseDetection");
    cvDetectionManager_ = manager;
    // Removing first keeps a manager that is set twice from delivering each detection twice.
    manager.captureGameViewportInput.Remove(*this);
    SubscribeToNewCvDetectionManager(manager);
    // Has to come before the delayed start below, which needs the ratio to size a viewport limited
    // by maxHeight.
    aspectRatio_ = ConfiguredResolution().aspectRatio();
    if (std::exchange(awaitingCvDetectionManager_, false)) InitiateTracking();
}

void GameViewportController::SubscribeToNewCvDetectionManager(CvDetectionManager& manager) {
    manager.captureGameViewportInput.Add(*this, [this](const auto& input) { HandleDetection(input); });
}

// May be called before there is a manager: the wish is remembered, and SetCvDetectionManager then
// calls this again. A call during tracking changes nothing.
void GameViewportController::InitiateTracking() {
    if (!cvDetectionManager_) {
        engine::LogInfo("GVP Tracking Initiation Awaiting CvDetectionManager Initialization");
        awaitingCvDetectionManager_ = true;
        return;
    }
    if (!targetSpaceBelowCenter && !targetSpaceAboveCenter && !targetHorizontalSpaceFromCenter)
        engine::LogWarning("GVP has target area of 0, so it won't be activated");
    if (isTracking_) return;
    engine::LogInfo("GVP Initiating Tracking");
    // A viewport from an earlier run is kept, so tracking goes on from there. Otherwise it starts
    // in the middle: with maxHeight 540 in a frame of 1920 x 1080, it is 960 x 540 with its corner
    // at (480, 270).
    if (!viewport) {
        const cv::Size2d frame = ConfiguredResolution();
        const cv::Size2d size = maxHeight < 1 ? frame : GetMaxGameViewportSize();
        const cv::Point2d corner((frame.width - size.width) / 2, (frame.height - size.height) / 2);
        viewport = cv::Rect(cv::Point(corner), cv::Point(corner + cv::Point2d(size)));
    }
    // Goal, estimate and unrounded state all start at the viewport, so Update has no new place to
    // go to until a detection changes the estimate.
    targetViewport_ = estimatedTargetViewport_ = *viewport;
    corner_ = {viewport->x, viewport->y};
    size_ = {viewport->width, viewport->height};
    // The number of players is taken over here and must be known before Clear, which sizes the
    // lists by it.
    numPlayers_ = cvDetectionManager_->numOfPlayers;
    Clear();
    isTracking_ = true;
    IsTrackingChanged.Raise(true);
}

void GameViewportController::StopTracking() {
    if (!isTracking_) return;
    isTracking_ = false;
    engine::LogInfo("GVP Tracking Completed");
    // Only the histories are emptied. The averages and isObserved stay, because Recompute still
    // calculates from them after tracking. With alwaysCheckForViolations the histories are still
    // being filled, so they are kept.
    if (!alwaysCheckForViolations)
        for (Player& player : players_) {
            player.centerX.Clear();
            player.centerY.Clear();
            player.framePerInch.Clear();
        }
    IsTrackingChanged.Raise(false);
}

// Both lists are indexed by player and must keep the same length. A changed poseHistoryTimeWindow
// takes effect here, where the histories are made anew.
void GameViewportController::Clear() {
    players_.assign(size_t(numPlayers_), Player(poseHistoryTimeWindow));
    requirementViolationsByPlayer_.assign(size_t(numPlayers_), {});
}

void GameViewportController::ResetViewport() {
    StopTracking();
    Clear();
    viewport.reset();
}

// Jumps to the result without the smoothing of Update. The last detection only supplies the
// frame's size and crop; the players' places come from the averages.
void GameViewportController::Recompute() {
    if (IsSet() && lastDetection_)
        viewport = CalculateViewportWithSlidingAverage(lastDetection_->GetProcessFrameTransformInfo());
    else
        engine::LogWarning(
            "GVP Warning: You need to initiate and complete a Game Viewport Tracking before you can recompute the "
            "viewport");
}

// ---- Each detection ----

void GameViewportController::HandleDetection(const std::shared_ptr<IGameViewportInput>& input) {
    const ProcessFrame::TransformInfo& info = input->GetProcessFrameTransformInfo();
    // An empty raw frame would make the averages divide by zero.
    if ((!isTracking_ && !alwaysCheckForViolations) || info.rawFrameSize.empty()) return;
    lastDetection_ = input->GetObjectTransformedForGameViewport();
    // The order matters: Observe decides who has enough detections, the averages are taken for
    // those players, and both the estimate and the checks read these averages.
    for (int i = 0; i < numPlayers_; ++i) Observe(i);
    UpdateAverages(info.rawFrameSize);
    if (isTracking_ && (AllPlayersObserved() || trackWhenUnobservedPlayers))
        estimatedTargetViewport_ = CalculateViewportWithSlidingAverage(info);
    hasViolations_ = ValidatePlayerPositions();
    Notify();
}

void GameViewportController::Observe(int index) {
    Player& player = players_[size_t(index)];
    const auto center = dynamic_cast<const IHasCentersForGameViewport&>(*lastDetection_).GetCenter(index);
    const auto framePerInch = dynamic_cast<const IHasDepthsForGameViewport&>(*lastDetection_)
                                  .GetFramePerInch(index, GlobalOptions::Shared().enableStableGameViewport);
    const double now = BasicUtils::NowMs();
    // Position and size are added together or not at all, so the size's history can stand for all
    // three when detections are counted below.
    if (center && framePerInch) {
        player.centerX.Add(int(center->x), now);
        player.centerY.Add(int(center->y), now);
        player.framePerInch.Add(*framePerInch, now);
    }
    // The histories are told the time even when this detection lacks the player.
    player.centerX.UpdateCurrentFrameTime(now);
    player.centerY.UpdateCurrentFrameTime(now);
    player.framePerInch.UpdateCurrentFrameTime(now);

    player.isObserved = int(player.framePerInch.ItemsFromNewToOld().size()) >= minDetectionsToAdjust;
    std::vector<Violation>& violations = requirementViolationsByPlayer_[size_t(index)];
    if (player.isObserved) {
        // The other violations stay until ValidatePlace builds the list anew.
        std::erase(violations, Violation::NotObserved);
        return;
    }
    violations = {Violation::NotObserved};
    // A distance to somebody who is missing can't be judged, so the neighbours' complaints about
    // it are dropped as well.
    if (index > 0)
        std::erase_if(requirementViolationsByPlayer_[size_t(index) - 1], [](Violation violation) {
            return violation == Violation::HorizontalSpaceToTheNextPlayerTooLarge ||
                   violation == Violation::HorizontalSpaceToTheNextPlayerTooSmall;
        });
    if (index < numPlayers_ - 1)
        std::erase_if(requirementViolationsByPlayer_[size_t(index) + 1], [](Violation violation) {
            return violation == Violation::HorizontalSpaceToThePreviousPlayerTooLarge ||
                   violation == Violation::HorizontalSpaceToThePreviousPlayerTooSmall;
        });
}

// Also true when there are no players, which is why checks between players look at their number
// too.
bool GameViewportController::AllPlayersObserved() const {
    return std::all_of(players_.begin(), players_.end(), [](const Player& player) { return player.isObserved; });
}

void GameViewportController::UpdateAverages(cv::Size2d frame) {
    // Divides by the number of items, so it must not get an empty history; observed players have
    // at least minDetectionsToAdjust of them.
    auto mean = [](const auto& history) {
        double sum = 0;
        for (auto& [item, time] : history.ItemsFromNewToOld()) sum += item;
        return sum / double(history.ItemsFromNewToOld().size());
    };
    for (Player& player : players_) {
        if (!player.isObserved) continue;
        player.center = {mean(player.centerX) / frame.width, mean(player.centerY) / frame.height};
        player.fpi.y = mean(player.framePerInch);
        // Turns a share of the height into a share of the width. In a frame of 1920 x 1080, 0.01
        // of the height is 10.8 pixels, which is 0.005625 of the width.
        player.fpi.x = player.fpi.y / frame.aspectRatio();
    }
}

cv::Rect GameViewportController::CalculateViewportWithSlidingAverage(const ProcessFrame::TransformInfo& info) const {
    const cv::Size2d frame = info.rawFrameSize;
    const cv::Rect all = info.defaultProcessFrameCrop.empty() ? cv::Rect({}, cv::Size(frame))  // it came as a packet
                                                              : info.defaultProcessFrameCrop;
    // While somebody is missing, the inches are scaled, and with them the room around those who
    // are there.
    const double scale = AllPlayersObserved() ? 1 : double(spaceScalarWhenUnobservedPlayers);
    constexpr double infinity = std::numeric_limits<double>::infinity();
    // Starting inside out lets the first observed player set all four edges, and leaves left above
    // right if there is none.
    double left = infinity, right = -infinity, low = infinity, high = -infinity;
    for (const Player& player : players_) {
        if (!player.isObserved) continue;
        const cv::Point2d center(frame.width * player.center.x, frame.height * player.center.y);
        const cv::Point2d inch(frame.width * player.fpi.x * scale, frame.height * player.fpi.y * scale);
        left = std::min(left, center.x - inch.x * targetHorizontalSpaceFromCenter);
        right = std::max(right, center.x + inch.x * targetHorizontalSpaceFromCenter);
        low = std::min(low, center.y - inch.y * targetSpaceBelowCenter);
        high = std::max(high, center.y + inch.y * targetSpaceAboveCenter);
    }
    if (left > right) return all;  // nobody is there
    // Widens the nearer side until both are equally far from the middle. In a width of 1920, edges
    // at 1200 and 1500 become 420 and 1500, around 960.
    if (!trackHorizontally) {
        left = std::min(left, frame.width - right);
        right = frame.width - left;
    }

    cv::Rect2d room(left, low, right - left, high - low);
    auto resize = [&room](double width, double height) {  // around its middle
        room = cv::Rect2d(room.x + (room.width - width) / 2, room.y + (room.height - height) / 2, width, height);
    };
    const cv::Size2d most = GetMaxGameViewportSize();
    // The limit has the ratio aspectRatio_ itself, so the growth on the next line can't exceed it
    // again.
    if (maxHeight >= 1) resize(std::min(room.width, most.width), std::min(room.height, most.height));
    // Grows the side that is too short for the ratio and never cuts the other. At 16:9, a room of
    // 518.4 x 561.6 becomes 998.4 x 561.6.
    resize(std::max(room.width, room.height * aspectRatio_), std::max(room.height, room.width / aspectRatio_));
    if (room.width > frame.width || room.height > frame.height) return all;
    // Moves the room into the frame without shrinking it. This needs a room no larger than the
    // frame, or the upper bound would be negative.
    room.x = MathUtils::Clamp(room.x, 0, frame.width - room.width);
    room.y = MathUtils::Clamp(room.y, 0, frame.height - room.height);
    const cv::Rect result = OpenCVUtils::ToRect2i(room);
    return result.empty() ? all : result;
}

// ---- Where the players stand ----

bool GameViewportController::ValidatePlayerPositions() {
    for (int i = 0; i < numPlayers_; ++i) {
        if (!players_[size_t(i)].isObserved) continue;
        // Clears the player's list before filling it. ValidateDistance therefore follows for the
        // same index: it also adds to the previous player, whose list has already been cleared and
        // won't be again.
        ValidatePlace(i, requirementViolationsByPlayer_[size_t(i)]);
        if (i > 0 && AllPlayersObserved()) ValidateDistance(i);
    }
    // Comes after the loop, as the clearing in it would remove these entries.
    if (numPlayers_ >= 2 && AllPlayersObserved()) ValidateAgainstEachOther();
    for (size_t i = 0; i < players_.size(); ++i)
        if (players_[i].isObserved ? !requirementViolationsByPlayer_[i].empty() : reportNotObservedViolation)
            return true;
    return false;
}

void GameViewportController::ValidatePlace(int index, std::vector<Violation>& violations) const {
    const auto& [center, fpi] = std::pair(players_[size_t(index)].center, players_[size_t(index)].fpi);
    const cv::Size2d resolution = ConfiguredResolution();
    violations.clear();

    // Half of the largest viewport as a share of the frame. It is used for x although taken from
    // heights, because both have the same ratio: 540 of 1080 gives 0.25, and so does half of 960
    // in 1920.
    const double margin = maxHeight >= 1 ? maxHeight / (2 * resolution.height) : 0;
    const double beside = fpi.x * minHorizontalSpaceFromCenter;
    if (center.x - beside < margin || center.x + beside >= 1 - margin)
        violations.push_back(Violation::HorizontalSpacing);
    if (center.y - fpi.y * minSpaceBelowCenter < 0) violations.push_back(Violation::BottomSpacing);
    if (center.y + fpi.y * minSpaceAboveCenter >= 1) violations.push_back(Violation::TopSpacing);
    if (fpi.y > double(maxFpi)) violations.push_back(Violation::TooClose);
    if (fpi.y < double(minFpi)) violations.push_back(Violation::TooFarAway);

    // Places are told as players see themselves, in a mirror; the raw frame is none.
    const std::vector<vec2>& places = cvDetectionManager_->playerPositions;
    // Without a configured place the players are spread evenly: two of them at 0.25 and 0.75,
    // which the mirroring below turns into 0.75 and 0.25.
    const float place =
        size_t(index) < places.size() ? places[size_t(index)].x : (float(index) + 0.5f) / float(numPlayers_);
    double expected = double(1 - place);
    if (useGameViewportForPlayerTracking && viewport)
        expected = (expected * viewport->width + viewport->x) / resolution.width;
    if (std::abs(center.x - expected) > fpi.x * maxSpaceFromExpectedPlayerPositionX)
        violations.push_back(Violation::TooFarFromExpectedPosition);
}

void GameViewportController::ValidateDistance(int index) {
    const Player &previous = players_[size_t(index) - 1], &player = players_[size_t(index)];
    // Measured in inches of the player who appears larger, which gives the smaller distance.
    // Centers at 0.3 and 0.7 with 0.005 and 0.008 per inch are 50 inches apart, not 80.
    const double inches = std::abs(previous.center.x - player.center.x) / std::max(previous.fpi.x, player.fpi.x);
    auto add = [&](Violation ofPrevious, Violation ofPlayer) {
        requirementViolationsByPlayer_[size_t(index) - 1].push_back(ofPrevious);
        requirementViolationsByPlayer_[size_t(index)].push_back(ofPlayer);
    };
    if (inches > maxHorizontalSpaceBetweenPlayers)
        add(Violation::HorizontalSpaceToTheNextPlayerTooLarge, Violation::HorizontalSpaceToThePreviousPlayerTooLarge);
    else if (inches < minHorizontalSpaceBetweenPlayers)
        add(Violation::HorizontalSpaceToTheNextPlayerTooSmall, Violation::HorizontalSpaceToThePreviousPlayerTooSmall);
}

void GameViewportController::ValidateAgainstEachOther() {
    auto add = [this](auto player, Violation violation) {
        requirementViolationsByPlayer_[size_t(player - players_.begin())].push_back(violation);
    };
    auto bySize = [](const Player& a, const Player& b) { return a.fpi.x < b.fpi.x; };
    const auto smallest = std::min_element(players_.begin(), players_.end(), bySize);
    const auto largest = std::max_element(players_.begin(), players_.end(), bySize);
    // The check for 0 protects the division. With the half body's limit of 1.4, sizes of 0.004 and
    // 0.006 are reported, as their ratio is 1.5.
    if (smallest->fpi.x > 0 && largest->fpi.x / smallest->fpi.x > double(maxPpiRatioBetweenPlayers)) {
        add(smallest, Violation::RelativeSizeTooSmall);
        add(largest, Violation::RelativeSizeTooLarge);
    }
    auto byHeight = [](const Player& a, const Player& b) { return a.center.y < b.center.y; };
    const auto lowest = std::min_element(players_.begin(), players_.end(), byHeight);
    const auto highest = std::max_element(players_.begin(), players_.end(), byHeight);
    const double inch = std::max(lowest->fpi.y, highest->fpi.y);
    if ((highest->center.y - lowest->center.y) / inch > maxVerticalSpaceBetweenPlayers) {
        add(lowest, Violation::RelativeVerticalPositionTooLow);
        add(highest, Violation::RelativeVerticalPositionTooHigh);
    }
}

void GameViewportController::Notify() const {
    if (requirementViolationNotification.IsEmpty()) return;
    // If NotObserved is reported and nothing is wrong, this stays without any lists, so listeners
    // can't count on one per player. Otherwise there is one for each, possibly empty.
    Violations told;
    if (!reportNotObservedViolation || hasViolations_) told = requirementViolationsByPlayer_;
    // Works on the copy, since the controller's own lists must keep NotObserved.
    if (!reportNotObservedViolation)
        for (std::vector<Violation>& violations : told) std::erase(violations, Violation::NotObserved);
    requirementViolationNotification.Raise(told);
}

// ---- Each frame ----

void GameViewportController::Update(double rawFrameWidth, double rawFrameHeight) {
    // Small changes of the estimate would only make the picture swim.
    if (RectExtension::IntersectionOverUnion(*viewport, estimatedTargetViewport_) < debounceThreshold)
        targetViewport_ = estimatedTargetViewport_;
    const vec2 targetSize(targetViewport_.width, targetViewport_.height);
    const vec2 targetCenter = vec2(targetViewport_.x, targetViewport_.y) + targetSize / 2.f;
    constexpr float anySpeed = std::numeric_limits<float>::infinity();
    const float passed = float(engine::Frames().Delta());
    // Center and size glide separately, each with its own velocity carried over from frame to
    // frame.
    const vec2 center =
        engine::SmoothDamp(corner_ + size_ / 2.f, targetCenter, centerVelocity_, smoothTime, anySpeed, passed);
    const vec2 size = engine::SmoothDamp(size_, targetSize, dimensionVelocity_, smoothTime, anySpeed, passed);
    // The corner is limited first, because the size is then cut to what is left of the frame from
    // that corner.
    corner_ = glm::max(center - size / 2.f, vec2(0));
    size_ = glm::min(vec2(rawFrameWidth, rawFrameHeight) - corner_, size);
    auto rounded = [](float value) { return int(std::nearbyint(value)); };
    // Only the viewport is rounded. If corner_ and size_ were too, a movement of 0.3 pixels per
    // frame would be lost each time and the viewport would stand still.
    viewport = cv::Rect(rounded(corner_.x), rounded(corner_.y), rounded(size_.x), rounded(size_.y));
}

}  // namespace Lumora
