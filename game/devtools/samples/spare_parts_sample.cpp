// samples/spare_parts: gives parts that no page uses yet something to do.
#include "engine/animation/feedback.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "game/menus/settings/settings_rows.h"
#include "game/menus/songs/music_customization_confirm_button.h"
#include "game/shell/dialog_view.h"
#include "game/shell/loading_view.h"
#include "game/ui/navigation/key_responder.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

using namespace engine;

namespace Durazi {

// One of the parts that share a confirm button.
class ConfirmingPart final : public Halix::KeyboardNavigation::KeyResponder {
public:
    Ref<MusicCustomizationConfirmButtonAggregator> confirm;
    bool isReady = false;
    void Fields(FieldList& f) override {
        KeyResponder::Fields(f);
        FIELDS(f, Optional(confirm), isReady);
    }

    Halix::KeyboardNavigation::NavigationResult HandleNavigation(
        Halix::KeyboardNavigation::NavigationKey key) override {
        // The part has no inner places to move between, so it hands each key back unchanged.
        return key;
    }
    void HandleEnter() override {
        if (isReady) confirm->Trigger();
    }
    void HandleBack() override {}
    bool Activate(Halix::KeyboardNavigation::IKeyboardNavigationContext* context, bool isFocused) override {
        // The aggregator learns isReady here and is not told of later changes, whereas HandleEnter
        // reads the field afresh at each press.
        confirm->OnActivate(*this, context, isFocused, isReady);
        return KeyResponder::Activate(context, isFocused);
    }
    void Deactivate(Halix::KeyboardNavigation::IKeyboardNavigationContext* context) override {
        // Leaving mirrors entering: Activate and GainFocus tell the aggregator before the base
        // class, Deactivate and LoseFocus tell it after.
        KeyResponder::Deactivate(context);
        confirm->OnDeactivate(*this, context);
    }
    Node& GainFocus(std::optional<Halix::KeyboardNavigation::NavigationKey> key) override {
        confirm->OnHostGainFocus(*this);
        return KeyResponder::GainFocus(key);
    }
    void LoseFocus() override {
        KeyResponder::LoseFocus();
        confirm->OnHostLoseFocus(*this);
    }
};

// OnStart fills the rows and sets the feedback sequences going, OnUpdate feigns a download, and
// the buttons drive the rest: ask opens the question, the arrows of the picture row move the
// highlight.
class SparePartsSample final : public Component {
public:
    Asset<BinaryButtonPopup> question;
    Ref<Button> ask;
    Ref<Text> answer;
    Ref<CanvasGroup> language;
    Ref<GameplaySettingsDynamicChoicesRow> choices;
    Ref<GameplaySettingsImageRow> pictures;
    Ref<LoadingView> download;
    Ref<Node> page;
    void Fields(FieldList& f) override {
        FIELDS(f, question, ask, answer, language, choices, pictures, download, page);
    }

    void OnStart() override {
        ask->clicked.Add(*this, [this] { Ask().Forget(); });
        language->alpha = 1;
        // Added before Bind, so that the row has its choices when it meets the value of weather_.
        choices->AddChoices({"Sun", "Rain", "Snow"});
        choices->Bind(weather_);
        FillPictures();
        download->ResetView();
        for (auto* curve : GetNode().GetInTree<FeedbackSequence>()) Repeat(*curve).Forget();
    }
    void OnUpdate() override {
        constexpr double seconds = 6, megabytes = 90;
        // A round takes 7 seconds: the bar fills in 6 and rests at full for the last one. At 3
        // seconds it shows 0.5; at 6.5 the quotient 1.08 is cut to 1. The rate stays at 90 / 6 *
        // 1e6 = 15000000.
        download->UpdateProgressBar(float(std::min(std::fmod(Frames().Time(), seconds + 1) / seconds, 1.)));
        download->UpdateDownloadRateInMB(int64_t(megabytes / seconds * 1e6));
    }

private:
    Task<> Ask() {
        const Ref popup = Instantiate(*question, GetNode());
        auto& keys = *page->Get<Halix::KeyboardNavigation::KeyboardNavigationController>();
        // The page's keyboard navigation rests while the popup is up, so that keys meant for the
        // question do not also move the page beneath. It returns once there is an answer.
        keys.SetEnabled(false);
        const bool isSure = co_await popup->Present("Yes", "No", "Are you sure?");
        keys.SetEnabled(true);
        answer->text = isSure ? "Sure" : "Not sure";
    }
    Task<> Repeat(Ref<FeedbackSequence> curve) {
        // The reference is tested before each round, so the loop ends once the sequence is gone;
        // half a second passes between two rounds.
        for (; curve; co_await Seconds(.5)) co_await curve->Play();
    }

    void FillPictures() {
        Node& row = *pictures->GetNode().Get<GameplaySettingsRowConfig>()->contentTransform;
        // Each name serves both as the file under portraits and as the subtitle. The list may not
        // become empty, as the first cell is highlighted below and ChoosePicture divides by the
        // number of cells.
        for (const char* name : {"fox", "boat", "moon", "sun"}) {
            auto& cell = Instantiate(*pictures->cellTemplate, row);
            cell.contentImage->sprite = Content().Load<Texture>(std::string("portraits/") + name);
            cell.subtitle->text = name;
            cells_.push_back(cell);
        }
        pictures->leftButton->clicked.Add(*this, [this] { ChoosePicture(-1); });
        pictures->rightButton->clicked.Add(*this, [this] { ChoosePicture(1); });
        cells_[0]->SetHighlight(true, false);
    }
    void ChoosePicture(int step) {
        cells_[chosen_]->SetHighlight(false, true);
        // size_t(-1) is the largest value, and the unsigned sum wraps back: 0 + 4 - 1 gives 3, and
        // 3 + 4 + 1 = 8 gives 0. Without the added size, a step left from 0 would come out right
        // only for cell counts that are powers of two.
        chosen_ = (chosen_ + cells_.size() + size_t(step)) % cells_.size();
        cells_[chosen_]->SetHighlight(true, true);
    }

    Property<int> weather_;
    std::vector<Ref<GameplaySettingsImageRowCell>> cells_;
    size_t chosen_ = 0;
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ConfirmingPart>;
template struct engine::Registered<Durazi::SparePartsSample>;
