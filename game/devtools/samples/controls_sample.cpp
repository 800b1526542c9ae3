// samples/controls: gives the controls something to show.
#include "engine/ui/text_field.h"
#include "game/core/localization.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/widgets/carousel.h"
#include "game/ui/widgets/face.h"
#include "game/ui/widgets/game_buttons.h"
#include "game/ui/widgets/small_widgets.h"

using namespace engine;

namespace Durazi {

// Finds the controls under the child node "page" by their type rather than by name, so a control
// added to the page is filled without a change here. Both the page and its keyboard controller are
// dereferenced unchecked and have to exist.
class ControlsSample final : public Component {
public:
    void OnStart() override {
        Node& page = *GetNode().Child("page");
        for (auto* modes : page.GetInTree<GameModeSelector>()) modes->Initialize(mode_);
        int level = 2;
        // Each one found gets the next level: the first shows difficulty 0 with level 2, the
        // second difficulty 1 with level 3.
        for (auto* stars : page.GetInTree<DifficultyStars>()) {
            stars->SetDifficultyLevel(BeatmapDifficulty(level - 2), level);
            ++level;
        }
        // A carousel is found as a PooledList too, so the cast has to pick it out before the plain
        // rows are shown.
        for (auto* list : page.GetInTree<PooledList>())
            if (auto* carousel = dynamic_cast<ImageCarouselView*>(list))
                Fill(*carousel);
            else
                list->Show(10000, [](Node& cell, int index) {
                    // Both texts come from the index alone: index 0 gives "Row 1" and 10000, index
                    // 9999 gives "Row 10000" and 1.
                    const auto& face = *cell.Get<Face>();
                    face.textLabel->text = Format("Row {0}", index + 1);
                    face.captionLabel->text = std::to_string(10000 - index);
                });
        for (auto* field : page.GetInTree<TextField>()) Open(*field);
    }

private:
    static void Fill(ImageCarouselView& carousel) {
        std::vector<ImageCarouselItem> items;
        for (const char* name : {"runner", "boxer", "comet", "dawn", "fox", "boat", "moon", "sun"}) {
            auto item = std::make_shared<ImageCarouselItemData>();
            item->sprite = Content().Load<Texture>(std::string("portraits/") + name);
            items.push_back(item);
        }
        // The items go in first, so that there is a cell 0 to select.
        carousel.UpdateData(items);
        carousel.SelectCell(0, false);
    }
    // While somebody types, the arrow keys belong to the text.
    void Open(TextField& field) {
        LetKeysOpen(field);
        auto& keys = *GetNode().Child("page")->Get<Halix::KeyboardNavigation::KeyboardNavigationController>();
        field.editingBegan.Add(keys, [&keys] { keys.SetEnabled(false); });
        field.editingEnded.Add(keys, [&keys] { keys.SetEnabled(true); });
    }

    SelectedGameMode mode_{GameModeType::Slash};
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ControlsSample>;
