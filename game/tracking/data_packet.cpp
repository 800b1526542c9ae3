#include "game/tracking/data_packet.h"

#include <bit>

#include "engine/base/format.h"

namespace Lumora {

const uint8_t* DataPacketReader::Take(size_t size) {
    if (buffer_.size() - position_ < size)
        throw std::out_of_range(
            engine::Format("data packet: {0} bytes wanted at {1} of {2}", size, position_, buffer_.size()));
    return buffer_.data() + std::exchange(position_, position_ + size);
}

size_t DataPacketReader::CheckCount(int32_t count, size_t itemSize) const {
    if (count < 0) throw std::overflow_error(engine::Format("data packet: an array of {0} items", count));
    if (size_t(count) > (buffer_.size() - position_) / itemSize)
        throw std::out_of_range(
            engine::Format("data packet: an array of {0} items in {1} bytes", count, buffer_.size() - position_));
    return size_t(count);
}

std::string ByteArrayExtension::GetHashSHA1(std::span<const uint8_t> data, std::optional<int> length) {
    if (length && *length < 0) throw std::out_of_range(engine::Format("length: {0}", *length));

    // The message, a one bit, zeros, and the message's length in bits fill whole blocks of 64 bytes.
    std::vector<uint8_t> message(data.begin(), data.end());
    message.push_back(0x80);
    message.resize((message.size() + 8 + 63) / 64 * 64);
    for (size_t i = 0; i < 8; ++i) message[message.size() - 1 - i] = uint8_t(uint64_t(data.size()) * 8 >> (8 * i));

    std::array<uint32_t, 5> digest{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    for (size_t block = 0; block < message.size(); block += 64) {
        std::array<uint32_t, 80> w;
        for (size_t i = 0; i < 16; ++i) {
            const uint8_t* bytes = &message[block + i * 4];
            w[i] = uint32_t(bytes[0]) << 24 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 8 | bytes[3];
        }
        for (size_t i = 16; i < 80; ++i) w[i] = std::rotl(w[i - 3] ^ w[i - 8] ^ w[i - 14] ^ w[i - 16], 1);

        auto [a, b, c, d, e] = digest;
        for (size_t i = 0; i < 80; ++i) {
            uint32_t mix = i < 20   ? ((b & c) | (~b & d)) + 0x5A827999
                           : i < 40 ? (b ^ c ^ d) + 0x6ED9EBA1
                           : i < 60 ? ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC
                                    : (b ^ c ^ d) + 0xCA62C1D6;
            uint32_t next = std::rotl(a, 5) + mix + e + w[i];
            e = d, d = c, c = std::rotl(b, 30), b = a, a = next;
        }
        digest = {digest[0] + a, digest[1] + b, digest[2] + c, digest[3] + d, digest[4] + e};
    }

    std::string text;
    for (uint32_t word : digest)
        for (int shift = 28; shift >= 0; shift -= 4) text += "0123456789ABCDEF"[word >> shift & 15];
    return length ? text.substr(0, size_t(*length)) : text;
}

}  // namespace Lumora
