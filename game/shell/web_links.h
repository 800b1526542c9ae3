// Web and mail addresses that pages lead to.
#pragma once
#include <string>
#include <string_view>

namespace Durazi::WebLinks {

// In the player's browser or mail program. Only http, https and mailto: data and servers name addresses too, and
// nothing else shall start by them. What is refused is logged.
void Open(const std::string& address);

std::string Escape(std::string_view text);  // as a value inside an address: "a b" is "a%20b"

}  // namespace Durazi::WebLinks
