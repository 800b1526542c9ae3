// One-off hints that point at something on a page. At most one is seen; who asks meanwhile asks in vain.
#pragma once
#include "game/core/singleton.h"

namespace engine {
class Button;
class CanvasGroup;
class Shape;
class Text;
}  // namespace engine

namespace Durazi {

// Where the arrow sits on the text's box. At the top: the box hangs below the place.
enum class TooltipAnchorType { None, TopLeft, TopCenter, TopRight, BottomLeft, BottomCenter, BottomRight };

struct TooltipRequest {
    std::string nameForAnalytics;
    TooltipAnchorType anchorType = TooltipAnchorType::None;
    engine::vec2 location{0};                       // pixels from the bottom left corner of the screen
    engine::Rect forceClickRect;                    // in pixels too; if it has a width, only clicks inside count
    engine::Ref<engine::CanvasGroup> extraOverlay;  // comes and goes with the hint
    std::string text;
    std::function<void()> onClick, postClick;  // the layer below the hint keeps the click from what it points at
    float minDisplayTime = 2;                  // seconds until it may go
};

class TooltipCanvas final : public engine::Component {
public:
    engine::Ref<engine::Node> tooltipRoot, upAnchor, downAnchor, textBox;
    engine::Ref<engine::CanvasGroup> dimCanvasGroup, tooltipCanvasGroup;
    engine::Ref<engine::Text> text;
    engine::Ref<engine::Button> blockerLayer;
    engine::Ref<engine::Shape> dimProceduralImage;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> Clicked;
    void RenderRequest(const TooltipRequest& request);
    void SetupDimLayerGradient(const TooltipRequest& request);
    engine::Task<> FadeInTooltip(float duration);
    engine::Task<> FadeInDim(float duration);
    engine::Task<> FadeOutAll(float duration);
};

class TooltipManager final : public Singleton<TooltipManager> {
public:
    engine::Ref<TooltipCanvas> tooltipCanvas;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;

    engine::Task<> ShowTooltip(TooltipRequest request);  // ends when it is all there, or at once when it is refused
    engine::Task<> HideTooltipIfNeeded();                // when it has been seen long enough
    void DismissTooltip();                               // at once, also while it comes: the page has gone

private:
    struct Transition;
    void HandleClick();
    engine::Task<> FadeExtraOverlay(float targetAlpha, float duration);

    bool isShowingTooltip_ = false, isInTransition_ = false, scheduledDismiss_ = false;
    double lastTooltipTriggerTime_ = 0;
    engine::vec2 screenSize_{0};
    TooltipRequest lastRequest_;
};

}  // namespace Durazi
