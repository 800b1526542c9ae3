/*
 * Plays films in place of a camera by turning a path into numbered pictures. Film::Open picks a
 * reader by what the path is, and the two readers here find their pictures and decode the first
 * one in the constructor, so size and length are settled before anyone calls Read. FilmCamera
 * opens the film once to learn its specification and again in Open to play it. Its Read waits
 * until the next picture is due, then asks the film for it and starts over after the last.
 */
#include "game/tracking/camera/film.h"

#include <cstring>

#include "engine/base/clock.h"
#include "engine/base/format.h"
#include "engine/graphics/picture.h"
#include "game/tracking/camera/camera_pictures.h"
#include "game/tracking/camera/ivf_film.h"
#include "game/tracking/camera/moving_picture.h"

namespace Lumora {

namespace {

class PictureFolder : public Film {
public:
    explicit PictureFolder(const std::filesystem::path& folder) {
        for (auto& entry : std::filesystem::directory_iterator(folder)) {
            auto ending = entry.path().extension();
            if (ending == ".png" || ending == ".jpg" || ending == ".jpeg") files_.push_back(entry.path());
        }
        if (files_.empty()) throw std::runtime_error(folder.string() + ": there are no pictures in this folder");
        // A directory is listed in no particular order, so sorting is what gives each index a
        // fixed picture. Names compare as text: "10.png" comes before "2.png".
        std::sort(files_.begin(), files_.end());
        length = int(files_.size());
        cv::Mat first;
        Read(0, first);
        size = first.size();
    }
    void Read(int index, cv::Mat& frame) override {
        const engine::Picture picture = engine::LoadPicture(files_[size_t(index)]);
        frame.create(picture.height, picture.width, CV_8UC4);
        // Rows are copied in reverse because a Film's frames start with the bottom row: of 720
        // rows, row 0 lands in row 719.
        for (int row = 0; row < picture.height; ++row)
            std::memcpy(frame.ptr(picture.height - 1 - row), &picture.pixels[size_t(row) * size_t(picture.width)],
                        size_t(picture.width) * 4);
    }

private:
    std::vector<std::filesystem::path> files_;
};

// An AVI file is a tree of chunks: four letters, the length of what follows, and that, filled up to an even length.
class AviFile : public Film {
public:
    explicit AviFile(const std::filesystem::path& path) : path_(path.string()), file_(path, std::ios::binary) {
        if (!file_) throw std::runtime_error(path_ + ": there is no such film");
        end_ = int64_t(std::filesystem::file_size(path));
        if (NextChunk(0).name != "RIFF") throw std::runtime_error(path_ + ": neither an AVI file nor a folder");
        ReadTree(0, end_, 0);
        if (pictures_.empty()) throw std::runtime_error(path_ + ": there are no JPEG pictures in this film");
        length = int(pictures_.size());
        cv::Mat first;
        Read(0, first);
        size = first.size();
    }
    void Read(int index, cv::Mat& frame) override {
        const Chunk& picture = pictures_[size_t(index)];
        bytes_.resize(size_t(picture.length));
        ReadBytes(picture.begin, bytes_.data(), bytes_.size());
        DecodeJpeg(bytes_, frame);
    }

private:
    struct Chunk {
        std::string name;
        int64_t begin = 0, length = 0;  // of its content
    };
    void ReadBytes(int64_t at, uint8_t* bytes, size_t count) {
        // A read beyond the end leaves the stream failed, and seekg does nothing on a failed
        // stream, so without this one bad picture would spoil all later reads.
        file_.clear();
        file_.seekg(at);
        if (!file_.read(reinterpret_cast<char*>(bytes), std::streamsize(count)))
            throw std::runtime_error(path_ + ": this film is damaged");
    }
    uint32_t ReadNumber(int64_t at) {
        uint8_t b[4];
        ReadBytes(at, b, 4);
        // The lowest byte comes first: 10 27 00 00 in hexadecimal is 10000.
        return uint32_t(b[0]) | uint32_t(b[1]) << 8 | uint32_t(b[2]) << 16 | uint32_t(b[3]) << 24;
    }
    Chunk NextChunk(int64_t at) {
        Chunk chunk{std::string(4, ' '), at + 8, 0};
        ReadBytes(at, reinterpret_cast<uint8_t*>(chunk.name.data()), 4);
        chunk.length = std::min<int64_t>(ReadNumber(at + 4), end_ - chunk.begin);  // a film that was cut off
        return chunk;
    }
    // Walks the chunks that lie side by side between `at` and `end`. RIFF and LIST hold further
    // chunks after a four-letter type, hence the 4 that is skipped. The depth limit bounds the
    // recursion on a malformed file, and each round moves on by at least the 8 bytes of a chunk's
    // head.
    void ReadTree(int64_t at, int64_t end, int depth) {
        while (at + 8 <= end) {
            Chunk chunk = NextChunk(at);
            if ((chunk.name == "RIFF" || chunk.name == "LIST") && depth < 8 && chunk.length >= 4)
                ReadTree(chunk.begin + 4, chunk.begin + chunk.length, depth + 1);
            if (chunk.name == "avih" && chunk.length >= 4)
                if (uint32_t microseconds = ReadNumber(chunk.begin)) fps = 1e6 / microseconds;
            // "00dc": a picture of the first stream. Empty ones repeat the one before.
            if (chunk.name.ends_with("dc") || chunk.name.ends_with("db")) {
                // A repeated picture gets an entry of its own, so that an index still stands for a
                // moment in time. An empty one at the very start has nothing to repeat and is
                // dropped.
                if (chunk.length > 0)
                    pictures_.push_back(chunk);
                else if (!pictures_.empty())
                    pictures_.push_back(Chunk(pictures_.back()));
            }
            // Content of 5 bytes that begins at 20 ends at 25, and the next chunk begins at 26.
            at = chunk.begin + chunk.length + (chunk.length & 1);
        }
    }

    std::string path_;
    std::ifstream file_;
    int64_t end_ = 0;
    std::vector<Chunk> pictures_;
    std::vector<uint8_t> bytes_;
};

}  // namespace

std::unique_ptr<Film> Film::Open(const std::filesystem::path& path) {
    if (std::filesystem::is_directory(path)) return std::make_unique<PictureFolder>(path);
    if (path.extension() == ".png" || path.extension() == ".jpg") return std::make_unique<MovingPicture>(path);
    if (path.extension() == ".ivf") return std::make_unique<IvfFilm>(path);
    return std::make_unique<AviFile>(path);
}

FilmCamera::FilmCamera(std::filesystem::path path) : path_(std::move(path)) {
    name = path_.filename().string();
    auto film = Film::Open(path_);
    // The rate is rounded only for this list, 29.97 to 30; Read keeps time with the film's exact
    // one.
    specifications = {{film->size.width, film->size.height, int(std::lround(film->fps))}};
}

void FilmCamera::Open(const CameraSpecification&) {
    film_ = Film::Open(path_);
    start_ = engine::CurrentClock().SteadySeconds();
    next_ = 0;
}

bool FilmCamera::Read(cv::Mat& frame, const StopSignal& stop) {
    // Who comes late gets the picture of that moment.
    double now = engine::CurrentClock().SteadySeconds();
    // At 30 a second, a call 1 second after the start with next_ at 10 jumps to picture 30. A call
    // that is early keeps next_ and waits below.
    next_ = std::max(next_, int64_t((now - start_) * film_->fps));
    if (!stop.WaitUntil(start_ + double(next_) / film_->fps)) return false;
    // next_ itself never wraps, since due times are reckoned from it: with 100 pictures, 250 shows
    // picture 50.
    film_->Read(int(next_++ % film_->length), frame);
    return true;
}

}  // namespace Lumora
