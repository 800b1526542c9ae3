// Fingerprints of bytes. MD5 and SHA-1 only for names and formats that want them, never to protect anything.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };
std::vector<uint8_t> Digest(DigestKind kind, std::string_view bytes);

enum class HexLetters { Small, Capital };
std::string ToHex(std::span<const uint8_t> bytes, HexLetters letters = HexLetters::Small);  // two digits for each

}  // namespace engine
