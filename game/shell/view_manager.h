// The stack of views: the only way in which a page or dialog is shown. One transition runs at a time; it moves the
// views, the controls of the bar and the music together. What is asked for meanwhile is refused: a key that was pressed
// too early does nothing. Whoever goes on after a wait takes its turn instead.
#pragma once
#include "game/shell/dialog_view.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/navigation/view_navigation.h"
#include "game/ui/transition.h"

namespace Durazi {

class AudioMixerChannelManager;
class AudioMixerSourceManager;
class FlashDialogView;
class ServerLoadingView;

class ViewManager final : public TransitionalController, public TopLevelControls {
    using KeyResponder = Halix::KeyboardNavigation::KeyResponder;

public:
    // How a modal view deals with the bar. Flags.
    enum class TopLevelControlHandling {
        None,
        ShowTopLevelControls = 1,   // it lies below the bar, like a pushed view
        UpdateTopLevelControls = 2  // the bar shows its controls
    };
    static constexpr int modalOrder = 251, orderAboveLoadingScreen = 258;

    engine::Ref<engine::Camera> viewCamera;  // draws the views; without one they lie on the screen
    int rootViewOrder = 0;                   // views on the stack have the orders above it
    engine::Ref<TopLevelControlPanel> controlPanel;
    engine::Ref<AudioMixerChannelManager> channelManager;
    engine::Ref<AudioMixerSourceManager> sourceManager;
    engine::Asset<DialogView> dialogViewTemplate, wideDialogViewTemplate;
    engine::Asset<TextInputDialogView> textInputDialogView;
    engine::Asset<FlashDialogView> flashDialogView;
    engine::Asset<ServerLoadingView> serverLoadingViewTemplate;
    engine::Asset<View> debugSettingsTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    // ---- the stack

    engine::Task<> Turn();  // ends as soon as nothing moves; what is asked for then is not refused
    engine::Task<> PushView(engine::Ref<View> view, bool animate = true);
    // The view below stays visible.
    engine::Task<> PushModalView(engine::Ref<View> view, bool animate = true, bool aboveLoadingScreen = false,
                                 TopLevelControlHandling controlOptions = TopLevelControlHandling::None);
    engine::Task<> PopView(bool animate = true, bool keepPoppedViewAlive = false);
    engine::Task<> PopModalView(bool animate = true, bool keepPoppedViewAlive = false);
    engine::Task<engine::Ref<View>> ReplaceView(engine::Ref<View> replacementView, bool animate = true,
                                                bool keepPoppedViewAlive = false);  // gives the replaced one
    // Takes away whatever lies over this view, each in its turn.
    engine::Task<> GoBackTo(engine::Ref<View> view, bool animate = true);
    // Pops this modal view as soon as it is on top and nothing moves; never another one. Ends also when it is gone.
    engine::Task<> RemoveModalView(engine::Ref<View> view, bool animate = true, bool keepViewAlive = false);

    template <class V>
    engine::Task<engine::Ref<V>> PushViewTemplate(engine::Asset<V> viewTemplate, bool animate = true) {
        RefuseInTransition();
        engine::Ref<V> view = engine::Instantiate(*viewTemplate, GetNode());
        co_await PushView(view, animate);
        co_return view;
    }
    template <class V>
    engine::Task<engine::Ref<V>> PushModalViewTemplate(engine::Asset<V> viewTemplate, bool animate = true) {
        RefuseInTransition();
        engine::Ref<V> view = engine::Instantiate(*viewTemplate, GetNode());
        co_await PushModalView(view, animate);
        co_return view;
    }

    // While one exists, no view becomes active; the one on top then does so once.
    class Transaction {
    public:
        explicit Transaction(ViewManager& host) : host_(host) { ++host.transactionCount_; }
        Transaction(Transaction&& other) noexcept : host_(std::exchange(other.host_, nullptr)) {}
        ~Transaction();

    private:
        engine::Ref<ViewManager> host_;
    };
    Transaction CreateTransaction() { return Transaction(*this); }

    bool IsEmpty() const { return viewStack_.empty(); }  // then there is no view on top
    View& TopView() const { return *viewStack_.back().view; }
    ViewIdentifier TopViewIdentifier() const { return TopView().Identifier(); }
    bool IsTopViewModal() const { return viewStack_.back().isModal; }
    bool IsInTransition() const { return isInTransition; }

    // ---- dialogs; they wait for their turn, and the tasks end when the player has answered

    engine::Task<> ShowOkDialog(DialogContent content, bool animate = true, bool aboveLoadingScreen = false);
    engine::Task<> ShowWideOkDialog(DialogContent content, bool animate = true, bool aboveLoadingScreen = false);
    // A view order puts it before or behind whole canvases.
    engine::Task<DialogView::ActionButton> ShowOkOrCancelLoadingDialog(DialogContent content, bool animate = true,
                                                                       bool aboveLoadingScreen = false,
                                                                       std::optional<int> viewOrder = {});
    // None: the time ran out.
    engine::Task<std::optional<DialogView::ActionButton>> ShowTimedOkOrCancelLoadingDialog(
        DialogContent content, bool animate = true, bool aboveLoadingScreen = false, std::optional<int> viewOrder = {},
        float timeout = 3);
    // One that the caller has made and filled; the bar shows its controls.
    engine::Task<DialogView::ActionButton> ShowDialogView(engine::Ref<DialogView> dialog, bool animate = true,
                                                          bool aboveLoadingScreen = false);
    engine::Task<std::pair<DialogView::ActionButton, std::string>> ShowTextInputDialog(DialogContent content,
                                                                                       std::string placeholder,
                                                                                       bool animate = true,
                                                                                       bool aboveLoadingScreen = true);
    void ShowFlashDialog(std::string displayText, float flashDuration = 1);  // seconds; replaces an older one
    engine::Task<> ShowGeneralFailureDialog();
    engine::Task<> ShowOfflineUnavailableDialog();

    // Shows that something loads until the task has ended, however it ends.
    template <class T>
    engine::Task<T> WaitWithLoadingView(engine::Task<T> task, bool shouldDim = true) {
        const LoadingVeil veil(*this, shouldDim);
        co_return co_await task;
    }

    // ---- keys, the bar's buttons and music

    // Whether a key or a click leads to what happens now.
    static bool IsPlayerActing();
    static inline bool isDialogAnswered = false;  // it did earlier, but the dialog had to leave first
    engine::Event<> OnSettingsButton;
    void SuspendKeyboardNavigation() { ++disableKeyboardNavigationCount_; }
    void ResumeKeyboardNavigation() { --disableKeyboardNavigationCount_; }
    KeyResponder* GetTopLevelControlKeyResponder(ControlConfig control) override;
    void MuteCurrentBgm();
    void UnmuteCurrentBgm();

private:
    struct ViewConfig {
        engine::Ref<View> view;
        bool hasAudioSource = false, hasChannelIndexer = false, isModal = false;
    };
    // What moves in one transition; all that is not there stays as it is.
    struct Movement {
        engine::Ref<View> covered = {}, dismissed = {}, presented = {}, uncovered = {};
        std::optional<ControlConfig> controls = {};
    };
    class RunningTransition;
    struct LoadingVeil {
        LoadingVeil(ViewManager& manager, bool shouldDim);
        ~LoadingVeil();
        engine::Ref<ServerLoadingView> view;
    };

    void RefuseInTransition() const;
    int NextOrder() const { return rootViewOrder + int(viewStack_.size()); }
    void Enter(engine::Ref<View> view, int order, bool isModal);  // onto the stack, with its music
    engine::Ref<View> Leave();                                    // off the stack, with its music
    engine::Task<std::exception_ptr> Move(Movement movement, bool animate);
    engine::Task<> Pop(bool uncovers, bool animate, bool keepPoppedViewAlive);
    // The view on top answers the player from now on, also when a movement has failed; that error goes on.
    void Settle(bool afterPush, bool wasPush, const std::exception_ptr& error);
    void Activate(View& view, bool afterPush);
    void Deactivate(View& view, bool dismissing);
    void EndTransaction();

    template <class D>
    engine::Ref<D> MakeDialog(const engine::Asset<D>& dialogTemplate, const DialogContent& content,
                              bool hasCloseButton);
    void HandleKey(Halix::KeyboardNavigation::KeyboardNavigationController::Key key);
    void HandleTopLevelButton(TopLevelControlPanel::ButtonKind kind);
    void SetHighlighting(bool);
    bool IsKeyboardNavigationOff() const;

    std::vector<ViewConfig> viewStack_;
    int transactionCount_ = 0;
    bool lastViewChangeWasPush_ = false;
    int disableKeyboardNavigationCount_ = 0;
    double surprisesUntil_ = 0;  // unscaled seconds; a key that comes earlier was meant for the page below
    double lastEnter_ = -1;      // unscaled seconds
    engine::Ref<View> viewOfLastEnter_;
    KeyboardNavigation::ViewManagerKeyboardNavigationContext keyboardNavigationContext_{*this};
    engine::Ref<KeyResponder> activeKeyResponder_;
    engine::Ref<FlashDialogView> activeFlashDialogView_;
};

}  // namespace Durazi
