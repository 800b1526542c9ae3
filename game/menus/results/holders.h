// Small badges, each for one thing that the player can reach on a chart: a grade, an achievement, a goal of a chapter.
// They look earned or not yet earned.
#pragma once
#include "game/content/config/app_info.h"
#include "game/content/config/book_info.h"
#include "game/playerdata/records/play_record.h"

namespace engine {
class Canvas;
class CanvasGroup;
class Graphic;
class Image;
class Shape;
class Text;
}  // namespace engine
namespace Halix::Shaders {
class GradientPresetAsset;
}

namespace Durazi {

class Holder : public engine::Component {
public:
    engine::Ref<engine::CanvasGroup> holderCanvasGroup;
    void Fields(engine::FieldList&) override;
    virtual void SetDimState(bool shouldDim);
};

class DuoLineHolder : public Holder {
public:
    using LineState = AchievementColorPresetAsset::LineState;
    engine::Ref<engine::Canvas> singleTextCanvas, duoTextCanvas;
    engine::Ref<engine::Text> singleText, duoTopText, duoBottomText;
    void Fields(engine::FieldList&) override;
    virtual void SetLineState(LineState lineState);

protected:
    void ShowTwoLines(std::string top, std::string bottom);
};

class GradeHolder final : public Holder {
public:
    engine::Ref<engine::Text> gradeText, plusSign;
    engine::Ref<engine::Canvas> gradeCanvas, plusSignCanvas;
    engine::Ref<engine::Canvas> emptyCanvas;                       // in the place of the letter while there is none
    engine::Ref<engine::Canvas> bottomLayerCanvas, outlineCanvas;  // the highest grade has the second one
    engine::Ref<engine::Canvas> rainbowOutline, dimOutline;        // of which this shows one
    engine::Ref<engine::Graphic> frame;                            // takes the colour of the letter
    engine::Asset<GradeColorPresetAsset> gradeColorPresets;
    engine::Asset<Halix::Shaders::GradientPresetAsset> gradientForSRank;
    engine::vec4 inactiveColor{163 / 255.f, 163 / 255.f, 163 / 255.f, 1};
    BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;  // that it stands for in a row
    void Fields(engine::FieldList&) override;

    void SetGradeHolder(GameStatsGrade grade, bool active);
    void InitializeGoal(GameStatsGrade grade) { SetGradeHolder(grade, true); }
    void InitializeGoalResult(GameStatsGrade grade, bool active) { SetGradeHolder(grade, active); }
    void SetDefaultState();  // an empty slot
    static bool IsSGradeOrAbove(GameStatsGrade grade) { return grade >= GameStatsGrade::S; }
    GameStatsGrade CurrentGrade() const { return currentGrade_; }
    bool IsActiveState() const { return isActiveState_; }

private:
    void ShowLetter(bool isShown);

    GameStatsGrade currentGrade_ = GameStatsGrade::None;
    bool isActiveState_ = false;
};

// A combo, misses or calories.
class SimpleHolder final : public DuoLineHolder {
public:
    engine::Ref<engine::Graphic> badgeBackground;
    void Fields(engine::FieldList&) override;

    void InitializeGoal(const GoalConfig& goal);
    void InitializeGoalResult(const GoalConfig& goal, const GameStats& stats);
    void ResetHolder();

private:
    void ShowCount(const GoalConfig& goal, int count, bool isGoal);
};

// The life that has to be left at the end.
class OutlineHolder final : public DuoLineHolder {
public:
    std::vector<engine::Ref<engine::Shape>> outlineImages;
    engine::Gradient lifeGoalGradient;
    void Fields(engine::FieldList&) override;
    void Initialize(int value);  // percent
};

class SpriteHolder final : public Holder {
public:
    engine::Ref<engine::Image> spriteImage;
    void Fields(engine::FieldList&) override;
    void Initialize(const GoalConfig::SpriteConfig& config) { Show(config.sprite); }
    void Initialize(const ModConfig::SpriteFloatConfig& config) { Show(config.sprite); }

private:
    void Show(const engine::Asset<engine::Texture>& sprite);
};

class AchievementHolder final : public DuoLineHolder {
public:
    engine::Asset<AchievementColorPresetAsset> colorSchemePreset;
    engine::Ref<engine::Shape> bottomLayer;
    engine::vec4 activeTextColor{1}, inactiveTextColor{163 / 255.f, 163 / 255.f, 163 / 255.f, 1};
    engine::vec4 inactiveBgColor{1, 1, 1, .2f};
    engine::Asset<BeatmapInfo> debugInfo;  // for trying out a template: stands for every chart
    void Fields(engine::FieldList&) override;

    void SetAchievementHolder(SongBadge badge, const BeatmapInfo* info, bool active);
    void Initialize(SongBadge badge, const BeatmapInfo* info) { SetAchievementHolder(badge, info, true); }
    SongBadge CurrentBadge() const { return currentBadge_; }
    const BeatmapInfo* CurrentInfo() const { return debugInfo ? debugInfo.get() : currentInfo_; }

private:
    void ShowText();

    SongBadge currentBadge_ = SongBadge::GradeC;
    const BeatmapInfo* currentInfo_ = nullptr;  // the configuration holds it
};

}  // namespace Durazi
