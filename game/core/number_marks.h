// How players write numbers.
#pragma once
#include <string>
#include <string_view>

namespace Durazi {

// A number such as "1,234.5" with the marks of the player's language: "1.234,5" in German.
std::string WithLocalMarks(std::string_view number);

// A number as "{0:N0}" (so many decimals, with commas) or "{0:#,#0.##}" (at most two) asks for it; what stands around
// the braces stays. The marks are those of the player's language, or else the same for everybody.
std::string FormatNumber(std::string_view formatString, float value);
std::string FormatPlainNumber(std::string_view formatString, float value);

}  // namespace Durazi
