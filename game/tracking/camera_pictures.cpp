#include "game/tracking/camera_pictures.h"

#include <csetjmp>
#include <cstdio>
// after cstdio, which it needs
#include <jpeglib.h>

#include <opencv2/imgproc.hpp>

#include "engine/base/format.h"

namespace Lumora {

namespace {

// The decoder is C code: errors jump out of it and become exceptions behind it.
struct Errors : jpeg_error_mgr {
    std::jmp_buf escape;
    char text[JMSG_LENGTH_MAX] = "";
};
[[noreturn]] void Fail(j_common_ptr decoder) {
    auto& errors = static_cast<Errors&>(*decoder->err);
    errors.format_message(decoder, errors.text);
    std::longjmp(errors.escape, 1);
}

bool Decode(jpeg_decompress_struct& decoder, Errors& errors, std::span<const uint8_t> jpeg, cv::Mat& frame) {
    if (setjmp(errors.escape)) return false;
    jpeg_mem_src(&decoder, jpeg.data(), static_cast<unsigned long>(jpeg.size()));
    jpeg_read_header(&decoder, true);
    decoder.out_color_space = JCS_EXT_RGBA;
    decoder.dct_method = JDCT_IFAST;
    jpeg_start_decompress(&decoder);
    frame.create(int(decoder.output_height), int(decoder.output_width), CV_8UC4);
    while (decoder.output_scanline < decoder.output_height) {
        JSAMPROW row = frame.ptr(frame.rows - 1 - int(decoder.output_scanline));
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
    return true;
}

}  // namespace

void DecodeJpeg(std::span<const uint8_t> jpeg, cv::Mat& frame) {
    Errors errors;
    jpeg_decompress_struct decoder;
    decoder.err = jpeg_std_error(&errors);
    errors.error_exit = Fail;
    errors.emit_message = [](j_common_ptr, int) {};  // small damage: a camera's next picture is a moment away
    jpeg_create_decompress(&decoder);
    bool isWhole = Decode(decoder, errors, jpeg, frame);
    jpeg_destroy_decompress(&decoder);
    if (!isWhole) throw std::runtime_error(std::string("damaged picture: ") + errors.text);
}

void DecodeYuyv(std::span<const uint8_t> yuyv, int width, int height, size_t bytesPerRow, cv::Mat& frame) {
    if (width < 2 || height < 1 || bytesPerRow < size_t(width) * 2 ||
        yuyv.size() < bytesPerRow * size_t(height - 1) + size_t(width) * 2)
        throw std::runtime_error(engine::Format("damaged picture: {0} bytes for {1}x{2}", yuyv.size(), width, height));
    frame.create(height, width, CV_8UC4);
    for (int row = 0; row < height; ++row) {
        // The library reads what it is told not to write: its interface only knows writable pictures.
        cv::Mat from(1, width, CV_8UC2, const_cast<uint8_t*>(&yuyv[bytesPerRow * size_t(row)]));
        cv::Mat to = frame.row(height - 1 - row);
        cv::cvtColor(from, to, cv::COLOR_YUV2RGBA_YUYV);
    }
}

}  // namespace Lumora
