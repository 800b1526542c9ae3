#include "game/ui/navigation/group_key_responder.h"

#include "engine/async/service.h"
#include "engine/base/log.h"

using namespace engine;
template struct engine::Registered<Halix::KeyboardNavigation::GroupKeyResponder>;
template struct engine::Registered<Halix::KeyboardNavigation::GridKeyResponder>;

namespace Halix::KeyboardNavigation {

// For each group the child that had the focus last, as its place in `responders`.
struct GroupHistory {
    std::map<std::string, int> historicalSelection;
};

void AbstractGroupKeyResponder::Fields(FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, initialActiveIndex, resetOnActivate, resetOnFocus, keepLastAcrossScene, fetchChildResponders, responders);
}

// ---- the children

void AbstractGroupKeyResponder::OnCreate() {
    if (keepLastAcrossScene) {
        const auto& history = Service<GroupHistory>().historicalSelection;
        if (auto last = history.find(ResponderID()); last != history.end()) initialActiveIndex = last->second;
    }
    if (fetchChildResponders) return ReinitializeWithChildResponders();
    SelectInitial();
}

void AbstractGroupKeyResponder::SelectInitial() {
    const bool isThere = initialActiveIndex >= 0 && size_t(initialActiveIndex) < responders.size();
    lastFocusedResponder_ = isThere ? responders[size_t(initialActiveIndex)] : nullptr;
}
void AbstractGroupKeyResponder::SetInitialActiveIndex(int index) {
    initialActiveIndex = index;
    SelectInitial();
}
void AbstractGroupKeyResponder::ReinitializeResponders(std::vector<Ref<KeyResponder>> all) {
    responders = std::move(all);
    SelectInitial();
}
void AbstractGroupKeyResponder::ReinitializeWithChildResponders() {
    std::vector<Ref<KeyResponder>> found;
    for (auto& child : GetNode().Children())
        if (auto* responder = child->Get<KeyResponder>(); responder && child->IsActive()) found.push_back(responder);
    ReinitializeResponders(std::move(found));
}

bool AbstractGroupKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    KeyResponder::Activate(context, isFocused);
    activeResponders_.clear();
    initialIndexList_.clear();
    if (resetOnActivate) SelectInitial();

    const Ref<KeyResponder> remembered = lastFocusedResponder_;
    bool reached = !remembered, placed = false;
    for (size_t i = 0; i < responders.size(); ++i) {
        const Ref<KeyResponder> child = responders[i];
        if (!child) continue;
        child->SetEnableHighlighting(EnableHighlighting());
        reached |= child == remembered;
        const bool isNext = reached && !placed;
        if (!child->IsActiveAndEnabled() || !child->Activate(context, isFocused && isNext)) continue;
        activeResponders_.push_back(child);
        initialIndexList_.push_back(int(i));
        if (isNext) SetActiveIndex(LastIndex());
        placed |= isNext;
    }
    if (placed) return true;

    LogError("{0} {1} {2}", GetNode().name, initialActiveIndex, responders.size());
    LogWarning("activeIndex wrapping around. Focus state broken.");
    SetActiveIndex(0);
    if (KeyResponder* first = At(0); first && isFocused) {
        first->Deactivate(context);
        first->Activate(context, true);
    }
    return !activeResponders_.empty();
}

void AbstractGroupKeyResponder::Deactivate(IKeyboardNavigationContext* context) {
    CompositeKeyResponder::Deactivate(context);
    activeResponders_.clear();
    initialIndexList_.clear();
}

// ---- the one with the focus

void AbstractGroupKeyResponder::SetActiveIndex(int index) {
    activeIndex_ = index;
    lastFocusedResponder_ = IsChild(index) ? activeResponders_[size_t(index)] : nullptr;
    Service<GroupHistory>().historicalSelection[ResponderID()] = IsChild(index) ? initialIndexList_[size_t(index)] : -1;
    if (Activated()) ActiveIndexUpdated.Raise(index);
}

KeyResponder* AbstractGroupKeyResponder::At(int index) const {
    KeyResponder* child = IsChild(index) ? activeResponders_[size_t(index)].Get() : nullptr;
    return child && child->CanTakeFocus() ? child : nullptr;
}
bool AbstractGroupKeyResponder::CanTakeFocus() const {
    return KeyResponder::CanTakeFocus() && At(NearestShown(0));
}
int AbstractGroupKeyResponder::NearestShown(int index) const {
    for (int i = index; i <= LastIndex(); ++i)
        if (At(i)) return i;
    for (int i = index; i >= 0; --i)
        if (At(i)) return i;
    return index;
}

Ref<KeyResponder> AbstractGroupKeyResponder::FocusedChild() const {
    return IsChild(activeIndex_) ? activeResponders_[size_t(activeIndex_)] : nullptr;
}
Node& AbstractGroupKeyResponder::MoveTo(int index, std::optional<NavigationKey> key) {
    const Ref<KeyResponder> before = FocusedChild();
    SetActiveIndex(index);
    if (before) before->LoseFocus();
    const Ref<KeyResponder> now = FocusedChild();
    return now ? now->GainFocus(key) : GetNode();
}

// A control that was hidden or destroyed leaves the focus to its neighbour.
void AbstractGroupKeyResponder::OnUpdate() {
    if (!Activated() || !Focused() || At(activeIndex_)) return;
    if (const int next = NearestShown(activeIndex_); At(next)) MoveTo(next, {});
}

void AbstractGroupKeyResponder::NavigateToResponder(IKeyboardNavigationContext*, const KeyResponder& responder) {
    for (int i = 0; i <= LastIndex(); ++i)
        if (i != activeIndex_ && At(i) == &responder) MoveTo(i, {});
}

Node& AbstractGroupKeyResponder::GainFocus(std::optional<NavigationKey> key) {
    if (key && resetOnFocus && !activeResponders_.empty())
        if (const auto entry = Entry(DirectionOf(*key))) SetActiveIndex(NearestShown(*entry));
    return CompositeKeyResponder::GainFocus(key);
}

NavigationResult AbstractGroupKeyResponder::HandleNavigation(NavigationKey key) {
    const NavigationResult result = CompositeKeyResponder::HandleNavigation(key);
    if (result.IsDone()) return result;
    int next = activeIndex_;
    do next = Neighbour(next, DirectionOf(result.key));
    while (IsChild(next) && !At(next));
    return IsChild(next) ? MoveTo(next, key) : result;
}

// ---- lists and grids

void GroupKeyResponder::Fields(FieldList& f) {
    AbstractGroupKeyResponder::Fields(f);
    FIELDS(f, axis);
}
int GroupKeyResponder::Neighbour(int index, Direction direction) const {
    return direction.axis == axis ? index + direction.step : -1;
}
std::optional<int> GroupKeyResponder::Entry(Direction direction) const {
    if (direction.axis != axis) return {};
    return direction.step > 0 ? 0 : LastIndex();
}

void GridKeyResponder::Fields(FieldList& f) {
    AbstractGroupKeyResponder::Fields(f);
    FIELDS(f, numColumns, edgeBehavior);
}
int GridKeyResponder::Neighbour(int index, Direction direction) const {
    const int columns = std::max(numColumns, 1), column = index % columns;
    if (direction.axis == Axis::Vertical) return index + direction.step * columns;
    const bool isEdge = column == (direction.step > 0 ? columns - 1 : 0);
    return isEdge && edgeBehavior == WrapBehavior::NoWrap ? -1 : index + direction.step;
}
std::optional<int> GridKeyResponder::Entry(Direction direction) const {
    return direction.step > 0 ? 0 : LastIndex();
}

}  // namespace Halix::KeyboardNavigation
