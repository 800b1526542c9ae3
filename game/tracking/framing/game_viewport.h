// Frames the players: a rectangle of the camera's picture that follows them and leaves each the room that a game wants,
// and a list of what is wrong with where they stand.
#pragma once
#include <limits>

#include "game/tracking/framing/framing.h"
#include "game/tracking/motion/histories.h"

namespace Lumora {

class CvDetectionManager;

enum class GameViewportDisplayStrategy { None, DrawRect, CropFrame };

class GameViewportController : public engine::Owner {
public:
    enum class RequirementViolation {
        BottomSpacing,
        TopSpacing,
        HorizontalSpacing,
        HorizontalSpaceToTheNextPlayerTooLarge,
        HorizontalSpaceToThePreviousPlayerTooLarge,
        HorizontalSpaceToTheNextPlayerTooSmall,
        HorizontalSpaceToThePreviousPlayerTooSmall,
        TooFarAway,
        TooClose,
        RelativeVerticalPositionTooLow,
        RelativeVerticalPositionTooHigh,
        RelativeSizeTooSmall,
        RelativeSizeTooLarge,
        TooFarFromExpectedPosition,
        NotObserved
    };
    using Violations = std::vector<std::vector<RequirementViolation>>;  // of each player

    // ---- What a game wants. Spaces are inches of body, from the chest; "fpi" is the share of the frame that one inch
    // covers: of its height, for players next to each other of its width.
    int targetSpaceBelowCenter = 0, targetSpaceAboveCenter = 0, targetHorizontalSpaceFromCenter = 0;
    int minSpaceBelowCenter = 0, minSpaceAboveCenter = 0, minHorizontalSpaceFromCenter = 0;
    int minHorizontalSpaceBetweenPlayers = std::numeric_limits<int>::min();
    int maxHorizontalSpaceBetweenPlayers = std::numeric_limits<int>::max();
    int maxVerticalSpaceBetweenPlayers = std::numeric_limits<int>::max();
    int maxSpaceFromExpectedPlayerPositionX = std::numeric_limits<int>::max();
    float maxPpiRatioBetweenPlayers = std::numeric_limits<float>::max();
    float minFpi = std::numeric_limits<float>::lowest(), maxFpi = std::numeric_limits<float>::max();
    int maxHeight = 0;                           // of the viewport, in raw pixels; 0: no limit
    bool trackHorizontally = true;               // otherwise it stays in the middle
    bool trackWhenUnobservedPlayers = false;     // go on while somebody is missing
    float spaceScalarWhenUnobservedPlayers = 1;  // then with so much of the target spaces
    bool reportNotObservedViolation = false;
    bool alwaysCheckForViolations = false;  // also while it doesn't track
    int poseHistoryTimeWindow = 512;        // milliseconds
    int minDetectionsToAdjust = 3;          // in this time; at least 1
    float debounceThreshold = 0.8f;         // moves when the new place and the old one overlap by less
    float smoothTime = 0.6f;                // seconds
    void ConfigureForHalfBody();
    void ConfigureForFullBody();
    void ConfigureFromInspectorIfNeeded(const GameViewportConfig& config);  // what code has set counts more

    // ---- What the others do with it
    bool isActive = false;  // without it nobody crops or draws
    GameViewportDisplayStrategy displayStrategy = GameViewportDisplayStrategy::CropFrame;
    bool useGameViewportForPlayerTracking = false;  // expected places are then told in the viewport
    bool useDetectionViewportForPlayerTracking = false;
    std::optional<cv::Rect> viewport;  // pixels of the raw frame
    bool IsSet() const { return !isTracking_ && viewport; }
    bool ShouldUseGameViewportForPlayerTracking() const {
        return viewport && (!isTracking_ || useGameViewportForPlayerTracking);
    }
    cv::Size2d GetMaxGameViewportSize() const { return {aspectRatio_ * maxHeight, double(maxHeight)}; }
    const std::shared_ptr<IGameViewportInput>& LastDetection() const { return lastDetection_; }

    // ---- At work
    void SetCvDetectionManager(CvDetectionManager& manager);
    void SubscribeToNewCvDetectionManager(CvDetectionManager& manager);
    void InitiateTracking();  // once there is a manager
    void StopTracking();      // the viewport stays where it is
    void Clear();             // what it knows of the players
    void ResetViewport();
    void Recompute();                                          // at once, from the last detection; only after tracking
    void Update(double rawFrameWidth, double rawFrameHeight);  // once a frame, while it tracks

    bool IsTracking() const { return isTracking_; }
    engine::Event<bool> IsTrackingChanged;
    bool HasViolations() const { return hasViolations_; }
    engine::Event<const Violations&> requirementViolationNotification;  // after each detection; valid during the call

private:
    struct Player {
        explicit Player(int timeWindow) : centerX(timeWindow), centerY(timeWindow), framePerInch(timeWindow) {}
        History<int> centerX, centerY;  // raw pixels; times in milliseconds
        History<double> framePerInch;
        bool isObserved = false;
        cv::Point2d center, fpi;  // averages, in shares of the frame
    };
    void SetSpaces(const GameViewportConfig& spaces);
    void HandleDetection(const std::shared_ptr<IGameViewportInput>& input);
    void Observe(int index);
    void UpdateAverages(cv::Size2d frame);
    cv::Rect CalculateViewportWithSlidingAverage(const ProcessFrame::TransformInfo& info) const;
    bool ValidatePlayerPositions();
    void ValidatePlace(int index, std::vector<RequirementViolation>& violations) const;
    void ValidateDistance(int index);
    void ValidateAgainstEachOther();
    void Notify() const;
    bool AllPlayersObserved() const;

    engine::Ref<CvDetectionManager> cvDetectionManager_;
    bool awaitingCvDetectionManager_ = false, isTracking_ = false, hasViolations_ = true;
    double aspectRatio_ = 0;
    int numPlayers_ = 0;
    std::vector<Player> players_;
    Violations requirementViolationsByPlayer_;
    std::shared_ptr<IGameViewportInput> lastDetection_;
    cv::Rect targetViewport_, estimatedTargetViewport_;
    engine::vec2 corner_{0}, size_{0};  // of the viewport, before it is rounded
    engine::vec2 centerVelocity_{0}, dimensionVelocity_{0};
};

}  // namespace Lumora
