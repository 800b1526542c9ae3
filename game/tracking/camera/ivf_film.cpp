#include "game/tracking/camera/ivf_film.h"

#include <vpx/vp8dx.h>
#include <vpx/vpx_decoder.h>

#include <cstring>
#include <opencv2/imgproc.hpp>

namespace Lumora {

static uint32_t NumberAt(std::span<const uint8_t> bytes, size_t at) {
    return uint32_t(bytes[at]) | uint32_t(bytes[at + 1]) << 8 | uint32_t(bytes[at + 2]) << 16 |
           uint32_t(bytes[at + 3]) << 24;
}

void IvfFilm::DecoderEnd::operator()(vpx_codec_ctx* decoder) const {
    vpx_codec_destroy(decoder);
    delete decoder;
}
void IvfFilm::FailDamaged() const {
    throw std::runtime_error(path_ + ": this film is damaged");
}

IvfFilm::IvfFilm(const std::filesystem::path& path) : path_(path.string()), file_(path, std::ios::binary) {
    if (!file_) throw std::runtime_error(path_ + ": there is no such film");
    constexpr size_t headerLength = 32, packetHeaderLength = 12;
    const auto end = int64_t(std::filesystem::file_size(path));
    const auto header = Load({0, headerLength, false});
    if (std::memcmp(header.data(), "DKIF", 4) != 0 || std::memcmp(&header[8], "VP90", 4) != 0)
        throw std::runtime_error(path_ + ": there are no VP9 pictures in this film");
    size = {header[12] | header[13] << 8, header[14] | header[15] << 8};
    fps = double(NumberAt(header, 16)) / std::max(NumberAt(header, 20), 1u);
    if (size.width < 2 || size.height < 2 || size.width % 2 || size.height % 2 || !(fps > 0 && fps < 1000))
        FailDamaged();

    for (int64_t at = headerLength; at + int64_t(packetHeaderLength) <= end;) {
        const uint32_t length = NumberAt(Load({at, packetHeaderLength, false}), 0);
        at += packetHeaderLength;
        if (length == 0 || at + length > end) break;  // it was cut off
        const auto start = Load({at, std::min(length, 64u), false});
        vpx_codec_stream_info_t info{.sz = sizeof info, .w = 0, .h = 0, .is_kf = 0};
        vpx_codec_peek_stream_info(vpx_codec_vp9_dx(), start.data(), unsigned(start.size()), &info);
        packets_.push_back({at, length, info.is_kf != 0});
        at += length;
    }
    if (packets_.empty() || !packets_[0].isWhole) FailDamaged();
    length = int(packets_.size());
}

std::span<const uint8_t> IvfFilm::Load(const Packet& packet) {
    bytes_.resize(packet.length);
    file_.clear();
    file_.seekg(packet.begin);
    if (!file_.read(reinterpret_cast<char*>(bytes_.data()), std::streamsize(packet.length))) FailDamaged();
    return bytes_;
}

void IvfFilm::Read(int index, cv::Mat& frame) {
    if (decoded_ != index) {
        int from = index;
        while (from != decoded_ + 1 && !packets_[size_t(from)].isWhole) --from;
        for (; from <= index; ++from) Decode(from);
    }
    cv::cvtColor(planes_, frame, cv::COLOR_YUV2RGBA_I420);
}

void IvfFilm::Decode(int index) {
    const Packet& packet = packets_[size_t(index)];
    if (!decoder_) {
        auto decoder = std::make_unique<vpx_codec_ctx>();
        if (vpx_codec_dec_init(decoder.get(), vpx_codec_vp9_dx(), nullptr, 0))
            throw std::runtime_error(path_ + ": VP9 pictures can't be decoded here");
        decoder_.reset(decoder.release());
    }
    const auto bytes = Load(packet);
    decoded_ = -1;  // until it is whole
    if (vpx_codec_decode(decoder_.get(), bytes.data(), unsigned(bytes.size()), nullptr, 0)) FailDamaged();
    vpx_codec_iter_t next = nullptr;
    const vpx_image_t* picture = vpx_codec_get_frame(decoder_.get(), &next);
    if (!picture || picture->fmt != VPX_IMG_FMT_I420 || int(picture->d_w) != size.width ||
        int(picture->d_h) != size.height)
        FailDamaged();

    planes_.create(size.height * 3 / 2, size.width, CV_8UC1);
    uint8_t* to = planes_.data;
    for (int plane : {VPX_PLANE_Y, VPX_PLANE_U, VPX_PLANE_V}) {
        const int part = plane == VPX_PLANE_Y ? 1 : 2, width = size.width / part;
        for (int row = size.height / part - 1; row >= 0; --row, to += width)
            std::memcpy(to, picture->planes[plane] + ptrdiff_t(row) * picture->stride[plane], size_t(width));
    }
    decoded_ = index;
}

}  // namespace Lumora
