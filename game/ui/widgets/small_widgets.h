// Small pieces that pages are made of besides buttons and lists.
#pragma once
#include "engine/animation/feedback.h"
#include "engine/ui/layout.h"
#include "engine/ui/toggle.h"
#include "game/content/edition_behaviour.h"
#include "game/core/enum_dictionary.h"
#include "game/ui/navigation/key_responder.h"

namespace engine {
class Button;
class Fillable;
class SoundSource;
class TextField;
}  // namespace engine

namespace Durazi {

// ---- choices

class CheckBoxButton final : public engine::Component {
public:
    engine::Ref<engine::Node> fillImage, emptyImage;  // seen while it is checked, and while it isn't
    engine::Ref<engine::Button> button;
    bool value = false;

    void SetValue(bool aValue);  // tells nobody
    bool GetValue() const { return value; }
    engine::Event<bool> ValueChangedByUser;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void HandleClick();
    void Refresh();
};

// A press selects a text field by itself; keys get there through the button on its node.
void LetKeysOpen(engine::TextField& field);

// Ties the toggles of a group to values.
template <class T>
struct ToggleGroupConfig {
    struct ToggleConfig {
        engine::Ref<engine::Toggle> control;
        T value{};
        void Fields(engine::FieldList& f) { FIELDS(f, control, value); }
    };
    engine::Ref<engine::ToggleGroup> toggleGroup;
    std::vector<ToggleConfig> toggles;
    void Fields(engine::FieldList& f) { FIELDS(f, toggleGroup, toggles); }

    T ActiveValue() const {  // the default value when none is on
        const engine::Ref<engine::Toggle> active = toggleGroup->FirstActive();
        const auto found = std::ranges::find(toggles, active, &ToggleConfig::control);
        return active && found != toggles.end() ? found->value : T{};
    }
    void SetActiveValue(const T& value) {  // a value that no toggle has switches all off
        for (auto& toggle : toggles) toggle.control->Set(toggle.value == value);
    }
    void ActivateToggle(const T& value) { Show(value, true); }
    void DeactivateToggle(const T& value) { Show(value, false); }

private:
    void Show(const T& value, bool isShown) {
        for (auto& toggle : toggles)
            if (toggle.value == value) toggle.control->GetNode().SetActive(isShown);
    }
};

// ---- texts and bars

// A line that is too long swings to and fro in its parent's rectangle.
class TextMarquee final : public engine::Component, public engine::LayoutHandler {
public:
    engine::Ref<engine::Text> innerText;
    float velocity = 20, pause = 1;  // units a second, and seconds at each end
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void BeforeLayout() override;
    void Revalidate(float textWidth, float visibleWidth);

    std::string shownText_;
    engine::vec2 shownWidths_{-1};
    float overflownDistance_ = -1;
    double swingStartTime_ = 0;
};

// A button that something fills up before it can be pressed.
class ProceduralImageProgressBarButton final : public Halix::KeyboardNavigation::KeyResponder {
public:
    engine::Ref<engine::Fillable> barCore;
    engine::Ref<engine::Button> button;
    std::vector<engine::Ref<engine::CanvasGroup>> foregroundCanvasGroups;
    float inactivatedForegroundAlpha = .2f;

    void SetProgress(float aProgress);
    void SetIsActivated(bool value);  // and begins at 0
    engine::Button& GetButton() const { return *button; }
    bool GetIsActivated() const { return isActivated_; }

    void Fields(engine::FieldList&) override;
    Halix::KeyboardNavigation::NavigationResult HandleNavigation(
        Halix::KeyboardNavigation::NavigationKey key) override {
        return key;
    }
    void HandleEnter() override;
    void HandleBack() override {}

private:
    void Refresh();
    float progress_ = 0;
    bool isActivated_ = true;
};

// ---- looks

// Takes graphics away on some platforms, once, when the page is made.
class GraphicDisabler final : public engine::Component {
public:
    EnumDictionary<PlatformCategory, bool> disableOnPlatforms;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

// Turns the normals of a mesh, for solids that light falls on.
class GraphicNormalModifier final : public engine::Component, public engine::MeshModifier {
public:
    engine::quat rotation{1, 0, 0, 0};
    void Fields(engine::FieldList&) override;
    void ModifyMesh(engine::Mesh&) override;
};

// Moves the fill of an image along a curve.
class CustomFeedbackImageFill final : public engine::Step {
public:
    engine::Ref<engine::Fillable> targetImage;
    engine::Curve fillCurve{{0, 0, {}, {}}, {.3f, 1, {}, {}}, {1, 0, {}, {}}};
    float remapZero = 0, remapOne = 1;  // the fill where the curve is 0, and where it is 1
    float duration = .3f;               // seconds, for the whole curve
    bool relativeValues = false;        // adds to the fill that the image has
    void Fields(engine::FieldList&) override;
    float Length() const override { return duration; }
    void Capture() override;
    void Show(float part) override;

private:
    float rest_ = 0;
};

namespace SceneObjectHelperExtension {
void SetLayerToAllChildren(engine::Node& obj, int layer);  // and to itself
}

namespace FeedbackSetExtension {
enum class Direction { TopToBottom, BottomToTop };
// Without `animate` it ends at once. `reverted` turns the direction round.
engine::Task<> PlayAsTask(engine::FeedbackSequence& feedbacks, bool animate,
                          Direction direction = Direction::TopToBottom, bool reverted = false,
                          float durationMultiplier = 1, std::optional<engine::CancelToken> cancellationToken = {});
}  // namespace FeedbackSetExtension

namespace AudioSourceExtensions {
// The source is as loud as the property says, until the token ends.
void BindVolume(engine::SoundSource& audioSource, const engine::Property<float>& volumeProperty,
                engine::CancelToken cancellationToken);
}  // namespace AudioSourceExtensions

}  // namespace Durazi
