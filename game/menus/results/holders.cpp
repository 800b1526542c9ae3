#include "game/menus/results/holders.h"

#include "engine/base/log.h"
#include "engine/objects/enum_names.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/gameplay/game_stats.h"
#include "game/playerdata/records/grade_texts.h"
#include "game/ui/shapes/gradient_text.h"

template struct engine::Registered<Durazi::GradeHolder>;
template struct engine::Registered<Durazi::SimpleHolder>;
template struct engine::Registered<Durazi::OutlineHolder>;
template struct engine::Registered<Durazi::SpriteHolder>;
template struct engine::Registered<Durazi::AchievementHolder>;

namespace Durazi {

using engine::vec4;

// ---- what all of them have

void Holder::Fields(engine::FieldList& f) {
    FIELDS(f, holderCanvasGroup);
}
void Holder::SetDimState(bool shouldDim) {
    holderCanvasGroup->alpha = shouldDim ? .5f : 1;
}

void DuoLineHolder::Fields(engine::FieldList& f) {
    Holder::Fields(f);
    FIELDS(f, singleTextCanvas, duoTextCanvas, singleText, duoTopText, duoBottomText);
}
void DuoLineHolder::SetLineState(LineState lineState) {
    singleTextCanvas->SetEnabled(lineState == LineState::Single);
    duoTextCanvas->SetEnabled(lineState == LineState::Double);
}
void DuoLineHolder::ShowTwoLines(std::string top, std::string bottom) {
    SetLineState(LineState::Double);
    duoTopText->text = std::move(top);
    duoBottomText->text = std::move(bottom);
}

// ---- grades

void GradeHolder::Fields(engine::FieldList& f) {
    Holder::Fields(f);
    FIELDS(f, gradeText, plusSign, gradeCanvas, plusSignCanvas, emptyCanvas, bottomLayerCanvas, outlineCanvas,
           rainbowOutline, dimOutline, frame, gradeColorPresets, gradientForSRank, inactiveColor, difficulty);
}

void GradeHolder::ShowLetter(bool isShown) {
    gradeCanvas->SetEnabled(isShown);
    emptyCanvas->SetEnabled(!isShown);
}
void GradeHolder::SetDefaultState() {
    ShowLetter(false);
    outlineCanvas->SetEnabled(false);
    bottomLayerCanvas->SetEnabled(true);
    frame->color = inactiveColor;
}

void GradeHolder::SetGradeHolder(GameStatsGrade grade, bool active) {
    currentGrade_ = grade;
    isActiveState_ = active;
    SetDefaultState();
    rainbowOutline->SetEnabled(active);
    dimOutline->SetEnabled(!active);
    if (GameStatsGradeExtension::IsClear(grade)) {
        gradeText->text = GameStatsExtensions::ToDisplayLetterOnlyString(grade);
        plusSignCanvas->SetEnabled(GameStatsExtensions::IsPlusGrade(grade));
        ShowLetter(true);
    }
    if (grade == GameStatsGrade::SPlus) {
        bottomLayerCanvas->SetEnabled(false);
        outlineCanvas->SetEnabled(true);
    }

    const bool hasGradient = active && IsSGradeOrAbove(grade);
    for (auto& text : {gradeText, plusSign}) {
        text->colors = hasGradient ? gradientForSRank->gradient : engine::Gradient();
        text->color = hasGradient ? vec4(1) : active ? gradeColorPresets->GetGradeColor(grade) : inactiveColor;
    }
    if (active) frame->color = gradeColorPresets->GetGradeColor(grade);
}

// ---- goals that are counted

void SimpleHolder::Fields(engine::FieldList& f) {
    DuoLineHolder::Fields(f);
    FIELDS(f, badgeBackground);
}
void SimpleHolder::ResetHolder() {
    singleTextCanvas->SetEnabled(false);
    duoTextCanvas->SetEnabled(false);
    badgeBackground->color = vec4(engine::vec3(171 / 255.f), .2f);
}
void SimpleHolder::InitializeGoal(const GoalConfig& goal) {
    ShowCount(goal, goal.intValConfig.intValue, true);
}
void SimpleHolder::InitializeGoalResult(const GoalConfig& goal, const GameStats& stats) {
    const int count = goal.goalType == GoalType::MaxCombo    ? stats.maxCombo
                      : goal.goalType == GoalType::MissCount ? stats.miss
                                                             : int(stats.calories);
    ShowCount(goal, count, false);
}
void SimpleHolder::ShowCount(const GoalConfig& goal, int count, bool isGoal) {
    ResetHolder();
    const std::string text = std::to_string(count);
    constexpr int largeCombo = 100;
    switch (goal.goalType) {
        case GoalType::MaxCombo:
            ShowTwoLines(text, "COMBO");
            badgeBackground->color = goal.intValConfig.intValue <= largeCombo ? vec4(125 / 255.f, 117 / 255.f, 1, 1)
                                                                              : vec4(1, 117 / 255.f, 192 / 255.f, 1);
            return;
        case GoalType::MissCount:
            badgeBackground->color = vec4(1, 1, 1, .2f);
            if (isGoal) return ShowTwoLines(text, "MAX");
            SetLineState(LineState::Single);
            singleText->text = text;
            return;
        case GoalType::BurnCalorie:
            ShowTwoLines(text, "KCAL");
            badgeBackground->color = vec4(1, 107 / 255.f, 0, 1);
            return;
        default:
            engine::LogWarning("{0} goal type not implemented for simple holder.", engine::EnumName(goal.goalType));
    }
}

void OutlineHolder::Fields(engine::FieldList& f) {
    DuoLineHolder::Fields(f);
    FIELDS(f, outlineImages, lifeGoalGradient);
}
void OutlineHolder::Initialize(int value) {
    ShowTwoLines(std::to_string(value) + "%", "LIFE");
    duoTopText->color = duoBottomText->color = vec4(1);
    for (auto& outline : outlineImages) {
        outline->color = vec4(1);
        outline->showsColors = true;
        outline->colors = lifeGoalGradient;
        outline->colorsRotation = 135;
    }
}

void SpriteHolder::Fields(engine::FieldList& f) {
    Holder::Fields(f);
    FIELDS(f, spriteImage);
}
void SpriteHolder::Show(const engine::Asset<engine::Texture>& sprite) {
    spriteImage->sprite = sprite;
}

// ---- achievements

void AchievementHolder::Fields(engine::FieldList& f) {
    DuoLineHolder::Fields(f);
    FIELDS(f, colorSchemePreset, bottomLayer, activeTextColor, inactiveTextColor, inactiveBgColor, Optional(debugInfo));
}

void AchievementHolder::SetAchievementHolder(SongBadge badge, const BeatmapInfo* info, bool active) {
    currentInfo_ = info;
    currentBadge_ = badge;
    // The achievements are the badges after those of grades.
    const auto* scheme = colorSchemePreset->GetColorScheme(SongAchievement(int(badge) - int(SongBadge::Tier1)));
    if (!scheme) throw std::out_of_range("achievement");
    SetLineState(scheme->lineState);
    ShowText();
    for (auto& text : {singleText, duoTopText, duoBottomText})
        text->color = active ? activeTextColor : inactiveTextColor;

    bottomLayer->SetEnabled(scheme->useBg);
    bottomLayer->color = active ? vec4(1) : inactiveBgColor;
    bottomLayer->showsColors = active;
    bottomLayer->colors = scheme->bgGradientPreset;
    bottomLayer->colorsRotation = scheme->bgGradientRotation;
}

void AchievementHolder::ShowText() {
    if (singleTextCanvas->IsEnabled()) {
        singleText->text = GameStatsExtensions::ToDisplayString(currentBadge_, 0);
        return;
    }
    duoTopText->text = GameStatsExtensions::ToDisplayTopString(currentBadge_);
    duoBottomText->text = GameStatsExtensions::ToDisplayBottomString(currentBadge_);
    const bool isFirstTier = currentBadge_ == SongBadge::Tier1;
    if (!isFirstTier && currentBadge_ != SongBadge::Tier2) return;
    using namespace SongAchievementConstants;
    const float part = isFirstTier ? tier1ComboPercent : tier2ComboPercent;
    duoTopText->text = std::to_string(ComboOf(part, CurrentInfo()->GetMaxCombo()));
}

}  // namespace Durazi
