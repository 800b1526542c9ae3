// Songs for players of previews: 15 seconds of silence each, and one that is damaged.
#pragma once
#include <gtest/gtest.h>
#include <sndfile.h>

#include <fstream>
#include <thread>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/library.h"
#include "engine/sound/clip.h"
#include "engine/sound/sound_source.h"
#include "game/content/asset_cache.h"

namespace Durazi {

struct PreviewClips : testing::Test {
    PreviewClips() {
        for (const char* name : {"B", "C", "D"}) {
            SF_INFO info{};
            info.samplerate = engine::Clip::rate;
            info.channels = 2;
            info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
            SNDFILE* file = sf_open((folder / name).replace_extension(".wav").c_str(), SFM_WRITE, &info);
            const std::vector<float> silence(size_t(engine::Clip::rate) * 2 * 15);
            sf_writef_float(file, silence.data(), engine::Clip::rate * 15);
            sf_close(file);
        }
        std::ofstream(folder / "A.wav") << "nothing of the kind";
        library.emplace(folder);
        AddSoundLoader(*library);
        world.Root().Add<AddressableAssetManager>();
    }
    ~PreviewClips() override { std::filesystem::remove_all(folder); }

    void WaitFor(const std::string& clip) {  // the pool takes real time
        for (int i = 0; i < 2000 && !(source.clip && source.clip->name == clip); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            frames.Run(0);
        }
        ASSERT_TRUE(source.clip && source.clip->name == clip) << clip;
    }
    void Run(double seconds) {
        for (double time = 0; !engine::FrameLoop::Reached(time, seconds); time += .05) frames.Run(.05);
    }

    std::filesystem::path folder = [] {
        const auto made = engine::DataFolder() / "previews";
        std::filesystem::create_directories(made);
        return made;
    }();
    engine::LogCapture log;
    engine::FrameLoop frames;
    std::optional<engine::Library> library;
    engine::World world{frames};
    engine::SoundSource& source = world.Root().AddChild("source").Add<engine::SoundSource>();
};

}  // namespace Durazi
