// Fingerprints of bytes. MD5 and SHA-1 only for names and formats that want them, never to protect anything.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };
std::vector<uint8_t> Digest(DigestKind kind, std::string_view bytes);

}  // namespace engine
