#include "game/ui/widgets/small_widgets.h"

#include "engine/sound/sound_source.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text_field.h"

using namespace engine;
template struct engine::Registered<Durazi::CheckBoxButton>;
template struct engine::Registered<Durazi::TextMarquee>;
template struct engine::Registered<Durazi::ProceduralImageProgressBarButton>;
template struct engine::Registered<Durazi::GraphicDisabler>;
template struct engine::Registered<Durazi::GraphicNormalModifier>;
template struct engine::Registered<Durazi::CustomFeedbackImageFill>;

namespace Durazi {

// ---- choices

void CheckBoxButton::Fields(FieldList& f) {
    FIELDS(f, fillImage, emptyImage, button, value);
}
void CheckBoxButton::OnCreate() {
    button->clicked.Add(*this, [this] { HandleClick(); });
    Refresh();
}
void CheckBoxButton::Refresh() {
    fillImage->SetActive(value);
    emptyImage->SetActive(!value);
}
void CheckBoxButton::SetValue(bool aValue) {
    value = aValue;
    Refresh();
}
void CheckBoxButton::HandleClick() {
    SetValue(!value);
    ValueChangedByUser.Raise(value);
}

void LetKeysOpen(TextField& field) {
    auto& button = *field.GetNode().Get<Button>();
    button.clicked.Add(field, [&field, &button] {
        if (button.IsInteractable()) field.SetEditing(true);
    });
}

// ---- texts and bars

void TextMarquee::Fields(FieldList& f) {
    FIELDS(f, innerText, velocity, pause);
}
void TextMarquee::OnCreate() {
    innerText->wrap = false;
}

void TextMarquee::Revalidate(float textWidth, float visibleWidth) {
    Node& node = innerText->GetNode();
    const bool fits = textWidth <= visibleWidth;
    node.pivot.x = node.anchorMin.x = node.position.x = 0;
    node.anchorMax.x = fits ? 1 : 0;  // one that fits has the whole room, for its own alignment
    node.size.x = fits ? 0 : textWidth;
    overflownDistance_ = fits ? -1 : textWidth - visibleWidth;
    swingStartTime_ = Frames().Time();
}

void TextMarquee::BeforeLayout() {
    Node& node = innerText->GetNode();
    const vec2 widths(innerText->PreferredWidth(), node.Parent()->Area().Size().x);
    if (widths != shownWidths_ || innerText->text != shownText_) {
        shownWidths_ = widths;
        shownText_ = innerText->text;
        Revalidate(widths.x, widths.y);
    }
    if (overflownDistance_ < 0) return;
    const double slide = overflownDistance_ / velocity, half = pause + slide;
    const double time = std::fmod(Frames().Time() - swingStartTime_, 2 * half);
    const double away = std::clamp((std::fmod(time, half) - pause) / slide, 0., 1.);
    node.position.x = -overflownDistance_ * float(time < half ? away : 1 - away);
}

void ProceduralImageProgressBarButton::Fields(FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, barCore, button, foregroundCanvasGroups, inactivatedForegroundAlpha);
}
void ProceduralImageProgressBarButton::Refresh() {
    barCore->fillAmount = progress_;
    for (auto& group : foregroundCanvasGroups) group->alpha = isActivated_ ? 1 : inactivatedForegroundAlpha;
}
void ProceduralImageProgressBarButton::SetProgress(float aProgress) {
    progress_ = aProgress;
    Refresh();
}
void ProceduralImageProgressBarButton::SetIsActivated(bool value) {
    progress_ = 0;
    isActivated_ = value;
    Refresh();
}
void ProceduralImageProgressBarButton::HandleEnter() {
    if (isActivated_) button->clicked.Raise();
}

// ---- looks

void GraphicDisabler::Fields(FieldList& f) {
    FIELDS(f, disableOnPlatforms);
}
static void DisableGraphics(Node& node) {
    for (auto& component : node.Components())
        if (dynamic_cast<Graphic*>(component.get())) component->SetEnabled(false);
    for (auto& child : node.Children())
        if (child->IsActive()) DisableGraphics(*child);
}
void GraphicDisabler::OnCreate() {
    if (disableOnPlatforms[EditionBehaviour::GetPlatformCategory()]) DisableGraphics(GetNode());
}

void GraphicNormalModifier::Fields(FieldList& f) {
    FIELDS(f, rotation);
}
void GraphicNormalModifier::ModifyMesh(Mesh& mesh) {
    for (Vertex& vertex : mesh.vertices) vertex.uv1 = vec4(rotation * vec3(vertex.uv1), vertex.uv1.w);
}

void CustomFeedbackImageFill::Fields(FieldList& f) {
    Step::Fields(f);
    FIELDS(f, Optional(targetImage), fillCurve, remapZero, remapOne, duration, relativeValues);
}
void CustomFeedbackImageFill::Capture() {
    if (targetImage) rest_ = targetImage->fillAmount;
}
void CustomFeedbackImageFill::Show(float part) {
    if (targetImage)
        targetImage->fillAmount = (relativeValues ? rest_ : 0) + glm::mix(remapZero, remapOne, fillCurve(part));
}

void SceneObjectHelperExtension::SetLayerToAllChildren(Node& obj, int layer) {
    obj.layer = layer;
    for (auto& child : obj.Children()) SetLayerToAllChildren(*child, layer);
}

Task<> FeedbackSetExtension::PlayAsTask(FeedbackSequence& feedbacks, bool animate, Direction direction, bool reverted,
                                        float durationMultiplier, std::optional<CancelToken> cancellationToken) {
    return feedbacks.Play({.animate = animate,
                           .reversed = (direction == Direction::BottomToTop) != reverted,
                           .durationMultiplier = durationMultiplier,
                           .token = std::move(cancellationToken)});
}

static Task<> FollowVolume(const Owner&, Ref<SoundSource> source, Stream<float> volumes, CancelToken token) {
    for (;;) {
        const bool more = co_await Cancellable(volumes.Next(), token);
        if (!more || !source) co_return;
        source->volume = volumes.Current();
    }
}
void AudioSourceExtensions::BindVolume(SoundSource& audioSource, const Property<float>& volumeProperty,
                                       CancelToken cancellationToken) {
    FollowVolume(audioSource, audioSource, volumeProperty.Values(), std::move(cancellationToken)).Forget();
}

}  // namespace Durazi
