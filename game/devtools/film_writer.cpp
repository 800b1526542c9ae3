#include "game/devtools/film_writer.h"

#include <vpx/vp8cx.h>
#include <vpx/vpx_encoder.h>

#include <opencv2/imgproc.hpp>

namespace Durazi {

static void Write(std::ostream& file, uint64_t number, int bytes) {
    for (int i = 0; i < bytes; ++i) file.put(char(number >> 8 * i));
}

void FilmWriter::EncoderEnd::operator()(vpx_codec_ctx* encoder) const {
    vpx_codec_destroy(encoder);
    delete encoder;
}

FilmWriter::FilmWriter(const std::filesystem::path& file, int width, int height, int picturesPerSecond, int loss)
    : file_(file, std::ios::binary), width_(width), height_(height) {
    vpx_codec_enc_cfg_t settings;
    vpx_codec_enc_config_default(vpx_codec_vp9_cx(), &settings, 0);
    settings.g_w = unsigned(width);
    settings.g_h = unsigned(height);
    settings.g_timebase = {1, picturesPerSecond};
    settings.g_threads = 4;
    settings.rc_end_usage = VPX_Q;  // as many bytes as this quality takes
    auto encoder = std::make_unique<vpx_codec_ctx>();
    if (width % 2 || height % 2 || vpx_codec_enc_init(encoder.get(), vpx_codec_vp9_cx(), &settings, 0))
        throw std::runtime_error(file.string() + ": there can't be a film of this size");
    encoder_.reset(encoder.release());
    vpx_codec_control(encoder_.get(), VP8E_SET_CQ_LEVEL, loss);
    vpx_codec_control(encoder_.get(), VP8E_SET_CPUUSED, 3);  // much faster, and hardly larger
    vpx_codec_control(encoder_.get(), VP9E_SET_ROW_MT, 1);

    file_ << "DKIF";
    Write(file_, 0, 2);
    Write(file_, 32, 2);  // bytes of this header
    file_ << "VP90";
    Write(file_, uint64_t(width), 2);
    Write(file_, uint64_t(height), 2);
    Write(file_, uint64_t(picturesPerSecond), 4);
    Write(file_, 1, 4);
    Write(file_, 0, 8);
}

void FilmWriter::Add(const engine::Picture& picture) {
    const cv::Mat pixels(picture.height, picture.width, CV_8UC4, const_cast<engine::Color32*>(picture.pixels.data()));
    cv::Mat planes;
    cv::cvtColor(pixels, planes, cv::COLOR_RGBA2YUV_I420);
    vpx_image_t image;
    vpx_img_wrap(&image, VPX_IMG_FMT_I420, unsigned(width_), unsigned(height_), 1, planes.data);
    Encode(&image);
}
void FilmWriter::Finish() {
    while (Encode(nullptr)) {
    }
    if (!file_.flush()) throw std::runtime_error("the film can't be written");
}

bool FilmWriter::Encode(vpx_image* picture) {
    if (vpx_codec_encode(encoder_.get(), picture, added_, 1, 0, VPX_DL_GOOD_QUALITY))
        throw std::runtime_error(std::string("no film: ") + vpx_codec_error(encoder_.get()));
    ++added_;
    vpx_codec_iter_t next = nullptr;
    bool isAny = false;
    while (const vpx_codec_cx_pkt_t* packet = vpx_codec_get_cx_data(encoder_.get(), &next)) {
        if (packet->kind != VPX_CODEC_CX_FRAME_PKT) continue;
        isAny = true;
        Write(file_, packet->data.frame.sz, 4);
        Write(file_, uint64_t(packet->data.frame.pts), 8);
        file_.write(static_cast<const char*>(packet->data.frame.buf), std::streamsize(packet->data.frame.sz));
    }
    return isAny;
}

}  // namespace Durazi
