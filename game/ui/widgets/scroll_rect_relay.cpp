#include "game/ui/widgets/scroll_rect_relay.h"

template struct engine::Registered<Halix::Util::ScrollRectRelay>;

namespace Halix::Util {

void ScrollRectRelay::Fields(engine::FieldList& f) {
    FIELDS(f, relayTarget);
}

}  // namespace Halix::Util
