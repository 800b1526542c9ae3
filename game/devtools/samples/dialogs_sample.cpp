// samples/dialogs: a button for each dialog of the game.
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/content/content_source.h"
#include "game/shell/on_demand_download.h"
#include "game/shell/privacy_notice_dialog_view.h"
#include "game/shell/survey_dialog_view.h"
#include "game/shell/view_manager.h"
#include "game/ui/widgets/face.h"

namespace Durazi {

// OnCreate makes one button per dialog through Offer, and a dialog is built only when its button
// is pressed. The plain ones are left to the view manager, while those with a template of their
// own go through Make and are then shown, mostly by PushModalView.
class DialogsSample final : public SimpleCanvasView {
public:
    // Templates, which are not shown themselves: Make instantiates a new dialog from one of them
    // at each press.
    engine::Asset<DialogView> version, contact;
    engine::Asset<QrCodeDialogView> code;
    engine::Asset<ConnectToPhoneDialogView> phone;
    engine::Asset<BrevantPrivacyNoticeDialogView> privacy;
    engine::Asset<TaSurveyDialogView> survey;
    void Fields(engine::FieldList& f) override {
        SimpleCanvasView::Fields(f);
        FIELDS(f, version, contact, code, phone, privacy, survey);
    }
    ViewIdentifier Identifier() const override { return ViewIdentifier::DebugSettings; }
    ControlConfig Controls() const override { return ControlConfig::None; }

    void OnCreate() override {
        SimpleCanvasView::OnCreate();
        // The buttons are pressed long after OnCreate has returned, so each closure takes its own
        // copy of this local; a reference would dangle.
        const DialogContent reset{.title = "Reset all settings?",
                                  .description =
                                      "Speeds, sizes and volumes return to where they began. "
                                      "Your progress stays.",
                                  .proceedButtonText = "Reset"};
        Offer("Message", [this, reset] { Manager()->ShowOkDialog(reset).Forget(); });
        Offer("Question", [this, reset] { Manager()->ShowOkOrCancelLoadingDialog(reset).Forget(); });
        Offer("Long text", [this, reset] { Manager()->ShowWideOkDialog(reset).Forget(); });
        Offer("Text input", [this, reset] { Manager()->ShowTextInputDialog(reset, "Your code").Forget(); });
        Offer("Flash", [this] { Manager()->ShowFlashDialog("Code copied"); });
        Offer("Version", [this] { PushModalView(Make(version)).Forget(); });
        Offer("Contact", [this, reset] { Fill(Make(contact), reset); });
        Offer("Code", [this] {
            // A reference is needed here, since the same instance is first initialized and then
            // pushed; that order puts the title and picture in place before the dialog appears.
            auto& dialog = Make(code);
            dialog.Initialize("Terms of use", engine::Content().Load<engine::Texture>("songs/lanterns-up/cover"));
            PushModalView(dialog).Forget();
        });
        Offer("Phone", [this] {
            auto& dialog = Make(phone);
            dialog.Initialize();
            PushModalView(dialog).Forget();
        });
        Offer("Privacy", [this] { Make(privacy).PresentWithManager(Manager()).Forget(); });
        Offer("Survey", [this] {
            auto& dialog = Make(survey);
            dialog.Initialize();
            // Added to the new instance before it is pushed, so the handler is there for the first
            // press. Confirming pops the modal view.
            dialog.ConfirmButtonClicked.Add(*this, [this](auto&) { Manager()->PopModalView().Forget(); });
            PushModalView(dialog).Forget();
        });
        // The controller is looked up at the press and has to sit on the same node as this view.
        Offer("Download",
              [this] { GetNode().Get<OnDemandDownloadController>()->AsyncDownloadResources({}, Manager()).Forget(); });
    }

private:
    // The "ui/button" template needs both a Face and a Button, as neither pointer is checked, and
    // this node needs a child named "buttons". The closure is moved into the button's click event,
    // with this view as its owner.
    void Offer(const char* name, std::function<void()> open) {
        auto& node = Instantiate(*engine::Content().Load<engine::Node>("ui/button"), *GetNode().Child("buttons"));
        node.Get<Face>()->textLabel->text = name;
        node.Get<engine::Button>()->clicked.Add(*this, std::move(open));
    }
    template <class V>
    V& Make(const engine::Asset<V>& dialogTemplate) {
        // The parent is the manager's node, not this view's, so the dialog does not become a child
        // of the sample.
        return engine::Instantiate(*dialogTemplate, Manager()->GetNode());
    }
    void Fill(DialogView& dialog, const DialogContent& content) {
        dialog.Initialize(content, true);
        PushModalView(dialog).Forget();
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::DialogsSample>;
