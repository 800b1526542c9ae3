// Turns the pieces of a surface into one smooth skin.
#pragma once
#include "engine/graphics/skin.h"
#include "person.h"

namespace characters {

// One skin for each surface, in their order. Any thread.
std::vector<engine::Skin> Sculpt(const Person& person);

}  // namespace characters
