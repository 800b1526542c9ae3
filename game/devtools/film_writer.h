// Makes films for menus: VP9 pictures in an IVF file.
#pragma once
#include <filesystem>
#include <fstream>

#include "engine/graphics/picture.h"

struct vpx_codec_ctx;
struct vpx_image;

namespace Durazi {

class FilmWriter {
public:
    // An even size. The loss goes from 0, the best, to 63.
    FilmWriter(const std::filesystem::path& file, int width, int height, int picturesPerSecond, int loss = 18);
    void Add(const engine::Picture&);
    void Finish();  // without it the film lacks its last pictures

private:
    bool Encode(vpx_image* picture);  // false: nothing was ready to be written

    struct EncoderEnd {
        void operator()(vpx_codec_ctx* encoder) const;
    };
    std::unique_ptr<vpx_codec_ctx, EncoderEnd> encoder_;
    std::ofstream file_;
    int width_, height_, added_ = 0;
};

}  // namespace Durazi
