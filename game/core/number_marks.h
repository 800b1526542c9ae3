// How players write numbers.
#pragma once
#include <string>
#include <string_view>

namespace Durazi {

// A number such as "1,234.5" with the marks of the player's language: "1.234,5" in German.
std::string WithLocalMarks(std::string_view number);

}  // namespace Durazi
