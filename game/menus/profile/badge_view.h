// All badges that a player can collect in a lifetime, and one for each song.
#pragma once
#include "engine/ui/list_view.h"
#include "game/core/localization.h"
#include "game/playerdata/badge_info.h"
#include "game/shell/view.h"

namespace engine {
class Image;
}

namespace Durazi {

class MusicInfo;
struct GameStatsRecords;
class PlayerServerData;

enum class BadgeType { All, General, Song };

struct BadgeRenderingEntry {
    BadgeType badgeType = BadgeType::General;
    BadgeInfo::BadgeImage image = {};         // of a general badge
    engine::Asset<MusicInfo> song = nullptr;  // of the others: the cover loads when its cell is seen
    std::string title = {};                   // a song's
    std::string titleKey = {};                // a general badge's
    std::string descriptionKey = {};          // in the table of badges or, for songs, in the main one
    bool achieved = false;
    int currentProgress = -1, maxProgress = -1;  // -1: the badge shows none
};

struct BadgeGridContext {};

class BadgeCell final : public engine::ListCell<BadgeRenderingEntry, BadgeGridContext> {
public:
    engine::Ref<engine::Image> badgeIcon, kindIcon;  // the frame or cover, and the icon inside a frame
    engine::Ref<engine::Text> badgeProgress, badgeTitle;
    engine::Ref<HalixLocalizedString> badgeLocalizedTitle, badgeLocalizedDescription;
    void Fields(engine::FieldList&) override;
    void UpdateContent(const BadgeRenderingEntry& entry) override;
};
class BadgeGridScrollView final : public engine::ListView<BadgeRenderingEntry, BadgeGridContext> {};

// Shows only one type of badges, and how many of them are achieved.
class BadgeSelectButton final : public engine::Component {
public:
    engine::Ref<engine::Node> backgroundObject;  // seen while its type is selected
    engine::Ref<engine::Graphic> progressBarFill;
    engine::Ref<engine::Text> progressText;
    BadgeType badgeType = BadgeType::All;
    void Fields(engine::FieldList&) override;

    using Entries = std::vector<BadgeRenderingEntry>;
    void Initialize(engine::Property<BadgeType>& selectedBadgeType, const engine::Property<Entries>& entries);

private:
    void ShowProgress(const Entries& entries);
};

class BadgeView final : public SimpleCanvasView {
public:
    std::vector<engine::Ref<BadgeSelectButton>> badgeSelectButtons;
    engine::Ref<BadgeGridScrollView> badgeGridScrollView;
    engine::Asset<BadgeInfo> badgeInfo;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::Badge; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    void LoadBadgeData(const GameStatsRecords& gameStatsRecords, const PlayerServerData& playerServerData);
    void ShowSelected();

    engine::Property<BadgeType> selectedBadgeType_;
    engine::Property<BadgeSelectButton::Entries> badgeRenderingEntries_;  // general ones first
};

}  // namespace Durazi
