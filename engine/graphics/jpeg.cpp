#include "engine/graphics/jpeg.h"

#include <csetjmp>
#include <cstdio>
#include <stdexcept>
// after cstdio, which it needs
#include <jpeglib.h>

namespace engine {
namespace {

// The library is C code: errors jump out of it and become exceptions behind it.
class Decoder {
public:
    explicit Decoder(std::span<const uint8_t> jpeg) : jpeg_(jpeg) {
        state_.err = jpeg_std_error(&errors_);
        errors_.error_exit = Fail;
        errors_.emit_message = NoteDamage;
        jpeg_create_decompress(&state_);
    }
    ~Decoder() { jpeg_destroy_decompress(&state_); }
    Decoder(const Decoder&) = delete;

    bool Begin() {
        if (setjmp(errors_.escape)) return false;
        jpeg_mem_src(&state_, jpeg_.data(), static_cast<unsigned long>(jpeg_.size()));
        jpeg_read_header(&state_, true);
        state_.out_color_space = JCS_EXT_RGBA;
        jpeg_start_decompress(&state_);
        return true;
    }
    bool Read(PixelRows rows) {
        if (setjmp(errors_.escape)) return false;
        while (state_.output_scanline < state_.output_height) {
            JSAMPROW row = rows.top + rows.toNext * ptrdiff_t(state_.output_scanline);
            jpeg_read_scanlines(&state_, &row, 1);
        }
        jpeg_finish_decompress(&state_);
        return true;
    }
    int Width() const { return int(state_.output_width); }
    int Height() const { return int(state_.output_height); }
    std::string Problem() const { return errors_.text; }

private:
    struct Errors : jpeg_error_mgr {
        std::jmp_buf escape;
        char text[JMSG_LENGTH_MAX] = "";  // the first one
    };
    [[noreturn]] static void Fail(j_common_ptr state) {
        auto& errors = static_cast<Errors&>(*state->err);
        errors.format_message(state, errors.text);
        std::longjmp(errors.escape, 1);
    }
    static void NoteDamage(j_common_ptr state, int level) {
        auto& errors = static_cast<Errors&>(*state->err);
        if (level < 0 && !errors.text[0]) errors.format_message(state, errors.text);
    }

    std::span<const uint8_t> jpeg_;
    Errors errors_;
    jpeg_decompress_struct state_;
};

}  // namespace

std::string DecodeJpeg(std::span<const uint8_t> jpeg, const std::function<PixelRows(int width, int height)>& place) {
    constexpr int64_t mostPixels = 100'000'000;  // a damaged size must not take all memory
    Decoder decoder(jpeg);
    if (!decoder.Begin()) throw std::runtime_error("damaged picture: " + decoder.Problem());
    if (int64_t(decoder.Width()) * decoder.Height() > mostPixels) throw std::runtime_error("the picture is too large");
    if (!decoder.Read(place(decoder.Width(), decoder.Height())))
        throw std::runtime_error("damaged picture: " + decoder.Problem());
    return decoder.Problem();
}

}  // namespace engine
