// Keeps the player waiting while the account answers, then lets a number of the bar above grow by what has come in.
#pragma once
#include "game/shell/view_manager.h"

namespace Durazi {

class CelebrationModalView : public SimpleCanvasView {
public:
    engine::Ref<engine::Node> loadingCircle;     // shown while the answer is awaited
    engine::Ref<engine::Node> spinnerTransform;  // what turns in it
    float progressRotateSpeed = 200;             // degrees a second, clockwise
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;
    void OnDestroy() override { Deposit(missing_); }

    ViewIdentifier Identifier() const override { return ViewIdentifier::Dialog; }
    ControlConfig Controls() const override { return ControlConfig::None; }

protected:
    // False: nothing came in. However it ends, the view goes and the number is right.
    engine::Task<bool> Celebrate(engine::Ref<ViewManager> manager, int total, engine::Task<bool> outcome,
                                 ViewManager::TopLevelControlHandling controlOptions = {});
    virtual engine::Task<> RunAnimations() = 0;          // deposits all of it, part by part
    virtual void UpdateCountForUI(int delta) const = 0;  // of the number
    void Deposit(int part);

private:
    int missing_ = 0;  // of the total, in what the bar shows
};

}  // namespace Durazi
