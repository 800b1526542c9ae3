// The pages and dialogs of the menus. The view stack shows, covers and uncovers them; each knows how it moves then, and
// what it wants while it is on top: controls in the bar, music, keys.
#pragma once
#include "engine/async/stream.h"
#include "game/core/view_state.h"
#include "game/shell/top_level_control_panel.h"

namespace engine {
class Canvas;
class SoundSource;
}  // namespace engine

namespace Durazi {

class ViewManager;

// Says which of the mixer's music channels is heard while its view is on the stack.
using AudioChannelIndexer = std::shared_ptr<const engine::Property<int>>;

class View : public engine::Component {
public:
    using Responder = Halix::KeyboardNavigation::KeyResponder;

    static constexpr float maximumPlaneDistance = 5000, planeDistanceDelta = 10;
    // How far before the camera a view lies: those with a greater order are nearer.
    static float GetPlaneDistance(int viewOrder) {
        return maximumPlaneDistance - planeDistanceDelta * float(viewOrder);
    }

    void OnCreate() override;

    virtual ViewIdentifier Identifier() const = 0;
    virtual ControlConfig Controls() const = 0;  // that it wants in the bar
    virtual engine::Ref<engine::SoundSource> BackgroundAudioSource() { return nullptr; }
    virtual Durazi::AudioChannelIndexer AudioChannelIndexer() { return nullptr; }
    virtual Responder* KeyResponder() { return nullptr; }  // the root of its focus

    virtual engine::Task<> Present(bool animate) = 0;
    virtual engine::Task<> Dismiss(bool animate) = 0;
    virtual engine::Task<> EnterBackground(ViewIdentifier child, bool animate);  // another view was pushed over it
    virtual engine::Task<> EnterForeground(ViewIdentifier child, bool animate);  // and is gone again
    // Seconds that these take. Until the longest one of a transition has ended, no key is of use.
    virtual float PresentDuration() const { return 0.5f; }
    virtual float DismissDuration() const { return 0.5f; }
    virtual float BackgroundDuration() const { return 0.5f; }
    virtual float ForegroundDuration() const { return 0.5f; }
    // These wait before a short animation, so that it ends after `duration` seconds, with the longest one.
    engine::Task<> PresentWithDuration(float duration, bool animate);
    engine::Task<> EnterForegroundWithDuration(float duration, ViewIdentifier child, bool animate);

    virtual void ViewDidBecomeTopView(bool afterPush);
    virtual void ViewDidLoseTopView(bool dismissing);
    virtual void OnBackButton() {}
    virtual bool OnControlButton(TopLevelControlPanel::ButtonKind) { return false; }  // true: it was of use

    // Set by the view stack.
    const engine::Ref<ViewManager>& Manager() const { return manager_; }
    bool IsActive() const { return isActive_; }  // on top, with no transition running: only then it answers the player
    const engine::Ref<engine::Camera>& ViewCamera() const { return viewCamera_; }
    virtual void SetViewCamera(engine::Ref<engine::Camera> camera) { viewCamera_ = std::move(camera); }
    int ViewOrder() const { return viewOrder_; }
    virtual void SetViewOrder(int order) { viewOrder_ = order; }

protected:
    // The same as the manager's, for whoever doesn't need the new view.
    engine::Task<> PushView(engine::Ref<View> view, bool animate = true);
    engine::Task<> PushViewTemplate(engine::Asset<View> viewTemplate, bool animate = true);
    engine::Task<> PushModalView(engine::Ref<View> view, bool animate = true);
    engine::Task<> PushModalViewTemplate(engine::Asset<View> viewTemplate, bool animate = true);
    engine::Task<> PopSelf(bool animate = true, bool keepAlive = false);
    engine::Task<> PopModalSelf(bool animate = true, bool keepAlive = false);

private:
    friend class ViewManager;
    engine::Ref<ViewManager> manager_;
    engine::Ref<engine::Camera> viewCamera_;
    int viewOrder_ = 0;
    bool isActive_ = false;
    bool wasAskedFor_ = false;  // by the player, though it may come later: when its films can be seen
};

// Moves by feedback sequences, and leaves when the player goes back. It is there as soon as it can be read, which is
// earlier than its entry sequence ends.
class SimpleView : public View {
public:
    engine::Ref<engine::FeedbackSequence> entryAnimator, toBackgroundAnimator;
    engine::Ref<Responder> keyResponder;
    void Fields(engine::FieldList&) override;

    engine::Task<> Present(bool animate) override;
    engine::Task<> Dismiss(bool animate) override;
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    float PresentDuration() const override;
    float DismissDuration() const override;
    float BackgroundDuration() const override;
    float ForegroundDuration() const override { return BackgroundDuration(); }
    void OnBackButton() override;
    Responder* KeyResponder() override { return keyResponder ? &*keyResponder : nullptr; }
};

// Lies on a canvas of its own, at its node. Most views are of this kind.
class SimpleCanvasView : public SimpleView {
public:
    bool disableCanvasOnBackground = false;  // what is covered whole need not be drawn
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void SetViewCamera(engine::Ref<engine::Camera> camera) override;
    // Before the push, this brings its canvas before others, and the stack never puts it further back.
    void SetViewOrder(int order) override;
    engine::Task<> EnterBackground(ViewIdentifier child, bool animate) override;
    engine::Task<> EnterForeground(ViewIdentifier child, bool animate) override;
    float BackgroundDuration() const override;

protected:
    engine::Ref<engine::Canvas> canvas;

private:
    int ownOrder_ = 0;
};

// Nothing that is seen: the bottom of every stack.
class EmptyView : public View {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::Empty; }
    ControlConfig Controls() const override { return ControlConfig::None; }
    engine::Task<> Present(bool) override { co_return; }
    engine::Task<> Dismiss(bool) override { co_return; }
    float PresentDuration() const override { return 0; }
    float DismissDuration() const override { return 0; }
    float BackgroundDuration() const override { return 0; }
    float ForegroundDuration() const override { return 0; }
};

// Gives a scene its first view.
class PrimaryViewInitializer final : public engine::Component {
public:
    engine::Asset<View> primaryViewTemplate;
    void Fields(engine::FieldList&) override;
    void OnStart() override;
};

}  // namespace Durazi
