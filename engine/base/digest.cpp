#include "engine/base/digest.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace engine {

std::vector<uint8_t> Digest(DigestKind kind, std::string_view bytes) {
    const EVP_MD* method = kind == DigestKind::Md5 ? EVP_md5() : kind == DigestKind::Sha1 ? EVP_sha1() : EVP_sha256();
    std::vector<uint8_t> digest(EVP_MD_get_size(method));
    if (!EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, method, nullptr))
        throw std::runtime_error("this machine's crypto library refuses a digest");
    return digest;
}

std::string ToHex(std::span<const uint8_t> bytes, HexLetters letters) {
    const char* digits = letters == HexLetters::Small ? "0123456789abcdef" : "0123456789ABCDEF";
    std::string text;
    for (const uint8_t byte : bytes) (text += digits[byte >> 4]) += digits[byte & 15];
    return text;
}

}  // namespace engine
