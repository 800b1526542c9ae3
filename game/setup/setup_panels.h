// What tells players where to stand: before a song in words, during it also with red edges.
#pragma once
#include "engine/objects/scene.h"
#include "game/bodypose/setup_detector.h"

namespace engine {
class CanvasGroup;
}

namespace Durazi {

class IPositionSetupPanelControl {
public:
    virtual ~IPositionSetupPanelControl() = default;
    virtual bool PositionSetupPanelShouldHandleSetupDetection() const = 0;
    virtual bool PositionSetupPanelInPreparing() const = 0;
    virtual bool PositionSetupPanelShouldShowReadyMessage() const = 0;
};
class IGameplayWarningPanelExternalControl {
public:
    virtual ~IGameplayWarningPanelExternalControl() = default;
    virtual bool GameplayWarningPanelShouldUpdateRedWarning() const = 0;
    virtual bool GameplayWarningPanelShouldDisplaySetupIssue() const = 0;
};

// One player's, on the page that places them.
class PositionSetupPanel final : public engine::Component {
public:
    engine::Ref<engine::Text> centerMessage;  // on a card, which is hidden with it
    bool isPartnerSeen = false;               // the other one of two players, who may be alone
    bool isLesson = false;                    // which is for one, and comes before the menus
    void Initialize(engine::Ref<IPositionSetupPanelControl> aControl);
    void HandleSetupDetection(const Lumora::SetupDetection& detection);
    void Fields(engine::FieldList&) override;
    void OnEnable() override;

private:
    void ShowCenterMessage(const std::string& key, const char* way = "");  // an empty key hides it
    engine::Ref<IPositionSetupPanelControl> control_;
};

enum class RedWarningType { Up, Down, Left, Right, Full, None };

// One player's, while the song plays.
class GameplayWarningPanel final : public engine::Component {
public:
    engine::Ref<engine::CanvasGroup> leftRed, rightRed, upRed, downRed, fullRed;
    engine::Ref<engine::Text> warningMessage;  // on a card, which is hidden with it
    float redWarningAlphaChangeSpeed = 2;      // a second

    void Initialize(engine::Ref<IGameplayWarningPanelExternalControl> aExternalControl);
    void HandleSetupDetection(const Lumora::SetupDetection& detection);
    void ShowWarningMessage(const std::string& text);
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

private:
    engine::Ref<IGameplayWarningPanelExternalControl> externalControl_;
    RedWarningType curRedWarningType_ = RedWarningType::None;
    Lumora::SetupIssueType prevIssue_ = Lumora::SetupIssueType::None;
};

}  // namespace Durazi
