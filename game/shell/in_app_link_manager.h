// Links that lead to other pages of the game, as its news have them.
#pragma once
#include "game/core/singleton.h"

namespace Durazi {

class InAppLinkManager final : public Singleton<InAppLinkManager> {
public:
    void GoToShop(const std::string& shopItemId) { ShopRequested.Raise(shopItemId); }
    engine::Event<std::string> ShopRequested;  // the flow that has a shop opens it on this item
};

}  // namespace Durazi
