/*
 * Fills picture cells from their items, lets two buttons step the choice, and lights stars for a
 * chart's level. A cell reads the choice from the context it shares with its view, so its border
 * and background follow a new choice when UpdateContent runs again. The stars stand apart from
 * this and take their colours from a config.
 */
#include "game/ui/widgets/carousel.h"

#include "engine/base/log.h"
#include "engine/ui/image.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/localization.h"

using namespace engine;
template struct engine::Registered<Durazi::ImageCarouselCell>;
template struct engine::Registered<Durazi::ImageCarouselView>;
template struct engine::Registered<Durazi::DifficultyStars>;

namespace Durazi {

void ImageCarouselCell::Fields(FieldList& f) {
    SimpleCarouselCell::Fields(f);
    FIELDS(f, border, captionGroup, image, background, captionLabel);
}
void ImageCarouselCell::UpdateContent(const ImageCarouselItem& itemData) {
    border->SetActive(IsSelected());
    background->SetActive(IsSelected());
    image->sprite = itemData->sprite;
    const bool hasCaption = !itemData->caption.key.empty();
    // Without a caption the label keeps its former string, and captionGroup is switched off
    // instead.
    if (hasCaption) captionLabel->SetStringReference(itemData->caption);
    captionGroup->SetActive(hasCaption);
}

void ImageCarouselView::Fields(FieldList& f) {
    PooledList::Fields(f);
    FIELDS(f, leftButton, rightButton);
}
void ImageCarouselView::OnCreate() {
    // The base connects cell clicks and scrolling to the selection.
    SimpleCarouselView::OnCreate();
    leftButton->clicked.Add(*this, [this] { SelectPrevCell(); });
    rightButton->clicked.Add(*this, [this] { SelectNextCell(); });
}

void DifficultyStars::Fields(FieldList& f) {
    FIELDS(f, stars, config, levelsPerStar);
}
void DifficultyStars::SetDifficultyLevel(BeatmapDifficulty difficulty, int level) {
    const vec4 color = config->GetColor(difficulty);
    // Rounds up: at 2 levels per star, level 7 gives 3.5 and lights 4 stars.
    level = int(std::ceil(float(level) / levelsPerStar));
    if (level > int(stars.size())) {
        LogError("Not enough stars to display level.");
        level = int(stars.size());
    }
    for (int i = 0; i < int(stars.size()); ++i) stars[size_t(i)]->color = i < level ? color : config->dimColor;
}
void DifficultyStars::SetDisableColor() {
    for (auto& star : stars) star->color = config->dimColor;
}

}  // namespace Durazi
