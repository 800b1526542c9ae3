// Lets a drag that starts beside a scroll area move it all the same.
#pragma once
#include "engine/ui/scroll_area.h"

namespace Halix::Util {

using engine::PointerEvent;

class ScrollRectRelay final : public engine::Component, public engine::DragHandler, public engine::ScrollHandler {
public:
    engine::Ref<engine::ScrollArea> relayTarget;
    void Fields(engine::FieldList&) override;

    void OnInitializePotentialDrag(const PointerEvent& e) override { Drags().OnInitializePotentialDrag(e); }
    void OnBeginDrag(const PointerEvent& e) override { Drags().OnBeginDrag(e); }
    void OnDrag(const PointerEvent& e) override { Drags().OnDrag(e); }
    void OnEndDrag(const PointerEvent& e) override { Drags().OnEndDrag(e); }
    void OnScroll(const PointerEvent& e) override { static_cast<engine::ScrollHandler&>(*relayTarget).OnScroll(e); }

private:
    engine::DragHandler& Drags() const { return *relayTarget; }
};

}  // namespace Halix::Util
