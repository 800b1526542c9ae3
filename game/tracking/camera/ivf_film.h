// A film whose pictures are packed as VP9 in an IVF file: an eighth of what JPEG pictures take. Most of them build on
// the one before, so it reads best from the first to the last.
#pragma once
#include "game/tracking/camera/film.h"

struct vpx_codec_ctx;

namespace Lumora {

class IvfFilm final : public Film {
public:
    explicit IvfFilm(const std::filesystem::path& path);
    void Read(int index, cv::Mat& frame) override;

private:
    struct Packet {
        int64_t begin;
        uint32_t length;
        bool isWhole;  // builds on none before
    };
    struct DecoderEnd {
        void operator()(vpx_codec_ctx* decoder) const;
    };
    std::span<const uint8_t> Load(const Packet&);
    void Decode(int index);
    [[noreturn]] void FailDamaged() const;

    std::string path_;
    std::ifstream file_;
    std::vector<uint8_t> bytes_;
    std::vector<Packet> packets_;
    std::unique_ptr<vpx_codec_ctx, DecoderEnd> decoder_;
    int decoded_ = -1;  // the last picture that went through it
    cv::Mat planes_;    // that one: light, then the two colours; bottom row first
};

}  // namespace Lumora
