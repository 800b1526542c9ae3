#include "engine/sound/sound.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sndfile.h>

#include <fstream>
#include <numbers>
#include <random>
#include <thread>

#include "engine/async/catch_up.h"
#include "engine/base/log.h"
#include "engine/graphics/texture.h"
#include "engine/program/application.h"
#include "engine/program/content.h"
#include "engine/sound/sound_source.h"

using namespace engine;

static Asset<Clip> Tone(double seconds, double hertz = 440, float loudness = .5f) {
    auto clip = std::make_shared<Clip>();
    clip->name = "tone";
    for (int i = 0; i < int(seconds * Clip::rate); ++i) {
        const auto sample =
            int16_t(std::lround(loudness * 32767 * std::cos(2 * std::numbers::pi * hertz * i / Clip::rate)));
        clip->samples.insert(clip->samples.end(), 2, sample);
    }
    return clip;
}

// A source on a manual clock; no device.
struct SourceTest : testing::Test {
    FrameLoop loop;
    Sound& sound = Sounds();
    World world{loop};
    SoundSource& source = world.Root().AddChild("speaker").Add<SoundSource>();

    void Run(double seconds) {
        const int frames = int(std::lround(seconds / 0.01));
        for (int i = 0; i < frames; ++i) loop.Run(0.01);
    }
};

TEST_F(SourceTest, PositionFollowsTheFrameLoop) {
    source.clip = Tone(2);
    source.Play();
    EXPECT_EQ(source.Position(), 0);
    Run(0.5);
    EXPECT_NEAR(source.Position(), 0.5, 1e-9);

    source.Pause();
    Run(0.3);
    EXPECT_NEAR(source.Position(), 0.5, 1e-9);
    EXPECT_FALSE(source.IsPlaying());
    source.Seek(1.2);  // moves it and leaves it paused
    Run(0.3);
    EXPECT_NEAR(source.Position(), 1.2, 1e-9);
    source.Resume();
    Run(0.3);
    EXPECT_NEAR(source.Position(), 1.5, 1e-9);

    source.Seek(0.1);  // goes on from there
    Run(0.1);
    EXPECT_NEAR(source.Position(), 0.2, 1e-9);
    EXPECT_TRUE(source.IsPlaying());

    Run(3);
    EXPECT_EQ(source.Position(), source.Length());
    EXPECT_FALSE(source.IsPlaying());
    source.Resume();  // has no meaning after the end
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_EQ(source.Position(), 0);
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SourceTest, LoopsUntilToldOtherwise) {
    source.clip = Tone(1);
    source.loop = true;
    source.Play();
    Run(2.4);
    EXPECT_NEAR(source.Position(), 0.4, 1e-9);
    source.loop = false;
    Run(0.5);
    EXPECT_NEAR(source.Position(), 0.9, 1e-9);
    Run(0.2);
    EXPECT_EQ(source.Position(), 1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SourceTest, StartsWhenScheduledAndStopsWithItsNode) {
    source.clip = Tone(2);
    source.PlayAt(sound.Time() + 0.25);
    Run(0.2);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_EQ(source.Position(), 0);
    Run(0.15);
    EXPECT_NEAR(source.Position(), 0.1, 1e-9);
    source.GetNode().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SourceTest, JournalTellsWhatWasPlayed) {
    auto group = std::make_shared<MixerGroup>();
    group->name = "effects";
    source.group = group;
    source.volume = 0.5f;
    Run(1);
    source.PlayOnce(Tone(0.1), 0.5f);
    source.PlayOnce(nullptr);  // a missing sound is silence
    source.Play();
    ASSERT_EQ(sound.Journal().size(), 1u);
    const PlayedSound& played = sound.Journal()[0];
    EXPECT_NEAR(played.time, 1, 1e-9);
    EXPECT_EQ(played.clip, "tone");
    EXPECT_EQ(played.group, "effects");
    EXPECT_EQ(played.volume, 0.25f);
}

TEST_F(SourceTest, MoreSoundsThanVoicesLeaveRoomForTheSong) {
    for (int i = 0; i < 500; ++i) source.PlayOnce(Tone(0.05));
    source.clip = Tone(1);
    source.Play();
    Run(0.1);
    std::vector<float> bins(64);
    source.Spectrum(bins);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(*std::max_element(bins.begin(), bins.end()), 0);
}

TEST_F(SourceTest, SpectrumShowsTheToneAtItsFrequency) {
    source.clip = Tone(1, 6000, 1);
    std::vector<float> bins(64);
    source.Spectrum(bins);
    EXPECT_THAT(bins, testing::Each(0));
    source.Play();
    Run(0.5);
    source.Spectrum(bins);
    EXPECT_EQ(std::max_element(bins.begin(), bins.end()) - bins.begin(), 16);  // 24 kHz in 64 steps
    EXPECT_NEAR(bins[16], 1, 0.01);
    EXPECT_LT(bins[40], 0.001);
}

// What comes out of the mixer, block by block.
struct MixerTest : testing::Test {
    Mixer mixer;
    Asset<Clip> clip = Tone(1, 0, .5f);  // a constant 0.5
    int64_t now = 0;

    Voice VoiceAt(int64_t start, int64_t from = 0) {
        Voice voice;
        voice.samples = clip->samples.data();
        voice.frames = clip->Frames();
        voice.start = start;
        voice.from = from;
        voice.serial = 1;
        return voice;
    }
    std::vector<float> Render(int frames) {  // the left channel
        std::vector<float> stereo(size_t(frames) * 2), left;
        mixer.Render(stereo.data(), frames, now);
        now += frames;
        for (size_t i = 0; i < stereo.size(); i += 2) left.push_back(stereo[i]);
        return left;
    }
};

TEST_F(MixerTest, StartsExactlyOnItsFrameWithFullAttack) {
    mixer.Send({Mixer::Order::Play, 0, VoiceAt(700)});
    auto first = Render(512), second = Render(512);
    EXPECT_THAT(first, testing::Each(0));
    EXPECT_EQ(second[187], 0);
    EXPECT_NEAR(second[188], .5f, 1e-4);
    EXPECT_FALSE(mixer.HasEnded(0, 1));
}

TEST_F(MixerTest, FadesWhereSoundIsCut) {
    mixer.Send({Mixer::Order::Play, 0, VoiceAt(-1000, 1000)});
    auto begin = Render(512);
    EXPECT_LT(begin[0], .01f);
    EXPECT_NEAR(begin[200], .5f, 1e-4);
    mixer.Send({Mixer::Order::Stop, 0, {}});
    auto end = Render(512);
    EXPECT_GT(end[0], .45f);
    EXPECT_EQ(end[200], 0);
    EXPECT_TRUE(mixer.HasEnded(0, 1));
    Voice loop = VoiceAt(now);  // its beginning still rings from its end
    loop.loop = true;
    mixer.Send({Mixer::Order::Play, 0, loop});
    begin = Render(512);
    EXPECT_LT(begin[0], .01f);
    EXPECT_NEAR(begin[200], .5f, 1e-4);
}

TEST_F(MixerTest, WaitsForItsStartAgainWhenTimeGoesBack) {
    mixer.Send({Mixer::Order::Play, 0, VoiceAt(100)});
    Render(512);
    now = 0;
    const auto again = Render(512);
    EXPECT_EQ(again[99], 0);
    EXPECT_NEAR(again[100], .5f, 1e-4);
}

TEST_F(MixerTest, ChangesOfVolumeAreSpreadAndLoudSumsStayBelowOne) {
    mixer.Send({Mixer::Order::Play, 0, VoiceAt(0)});
    Render(512);
    mixer.SetGroupGain(0, 0);
    auto quieter = Render(1024);
    EXPECT_GT(quieter[100], .4f);
    EXPECT_EQ(quieter[1000], 0);
    mixer.SetGroupGain(0, 1);
    for (uint8_t slot = 1; slot < 20; ++slot) mixer.Send({Mixer::Order::Play, slot, VoiceAt(now)});
    auto loud = Render(1024);
    EXPECT_GT(loud[1000], .9f);
    EXPECT_LT(loud[1000], 1);
}

TEST(Sound, GroupsAddTheirDecibels) {
    FrameLoop loop;
    Sound& sound = Sounds();
    EXPECT_EQ(sound.Parameter("MusicVolume"), 0);
    sound.SetParameter("MusicVolume", -12);
    EXPECT_EQ(sound.Parameter("MusicVolume"), -12);
    sound.SetParameter("MusicVolume", std::numeric_limits<float>::quiet_NaN());  // must not reach the mix
    loop.Run(0.1);
}

TEST(DeviceClock, FollowsTheDeviceThroughBusyTimesAndDropouts) {
    constexpr double rate = 48000 * 1.0001;  // a device 100 ppm fast
    constexpr int frames = 512;
    std::mt19937 random(7);
    for (const double waiting : {0.0002, 0.006}) {  // of the device's thread for a core, now and then
        DeviceClock clock;
        clock.Start(100, 0, 48000);
        std::exponential_distribution<> late(1 / waiting);
        double lost = 0, worst = 0, least = 1, most = -1;
        for (int block = 0; block < 12000; ++block) {
            if (block == 6000) lost += 0.04;
            const double due = 100.02 + block * frames / rate + lost;
            const double begin = double(clock.BeginBlock(due + (random() % 3 ? 0 : late(random)), frames));
            if (block < 1000) continue;
            const double offset = clock.Line().FrameAt(due) / rate - (due - 100);
            least = std::min(least, offset);
            most = std::max(most, offset);
            // Not just after the dropout, the block starts where steady time has taken the timeline.
            if (block < 6000 || block > 6020)
                worst = std::max(worst, std::fabs(clock.Line().FrameAt(due) - begin) / 48000);
        }
        EXPECT_LT(most - least, 0.001) << waiting;
        EXPECT_LT(worst, 0.001) << waiting;
        EXPECT_NEAR(most, 0, 0.1);
    }
}

TEST(Clip, IsReadAtAnyRateAndMissingOnesAreSilent) {
    FrameLoop loop;
    const auto folder = std::filesystem::path(testing::TempDir());
    const auto good = folder / "good.wav", damaged = folder / "damaged.ogg", missing = folder / "missing.ogg";
    {
        SF_INFO info{};
        info.samplerate = 44100;
        info.channels = 1;
        info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
        SNDFILE* file = sf_open(good.c_str(), SFM_WRITE, &info);
        const std::vector<float> samples(44100, .5f);
        sf_writef_float(file, samples.data(), 44100);
        sf_close(file);
        std::ofstream(damaged) << "OggS and then nothing of the kind";
    }
    LogCapture log;
    auto read = [&](const std::filesystem::path& path) {
        auto task = LoadClip(path);
        while (!task.IsDone()) loop.Run(0.01), std::this_thread::yield();
        return task.Result();
    };
    auto clip = read(good);
    EXPECT_EQ(clip->name, "good");
    EXPECT_NEAR(clip->Length(), 1, 0.001);
    EXPECT_NEAR(clip->samples[48000], 16384, 50);
    EXPECT_THAT(log.Texts(), testing::IsEmpty());

    EXPECT_EQ(read(damaged)->Length(), 0);
    EXPECT_EQ(read(missing)->Length(), 0);
    EXPECT_THAT(log.Texts(),
                testing::ElementsAre(testing::HasSubstr("damaged.ogg"), testing::HasSubstr("missing.ogg")));
}

// Pictures and sounds that somebody writes while the game runs.
TEST(Content, IsSeenAndHeardAnewWhereItIsShown) {
    const auto folder = std::filesystem::path(testing::TempDir()) / "calyra-content-test";
    std::filesystem::create_directories(folder);
    auto write = [&, version = 0](int size, double seconds) mutable {
        SavePng({size, size, std::vector<Color32>(size_t(size * size), {uint8_t(size), 0, 0, 255})},
                folder / "cover.png");
        SF_INFO info{};
        info.samplerate = Clip::rate;
        info.channels = 1;
        info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
        for (const char* name : {"short.wav", "long.wav"}) {
            SNDFILE* file = sf_open((folder / name).c_str(), SFM_WRITE, &info);
            const std::vector<float> samples(size_t(seconds * Clip::rate), float(size) / 100);
            sf_writef_float(file, samples.data(), sf_count_t(samples.size()));
            sf_close(file);
        }
        const auto time = std::filesystem::file_time_type::clock::now() + std::chrono::seconds(++version);
        for (auto& entry : std::filesystem::directory_iterator(folder)) std::filesystem::last_write_time(entry, time);
    };
    write(10, 2);
    FrameLoop loop;
    World world(loop);
    Library library(folder);
    AddPictureLoader(library);
    AddSoundLoader(library);
    WatchForChanges(world, library, world);
    const auto run = [&](auto until) {
        for (int i = 0; i < 500 && !until(); ++i)
            loop.Run(.01), std::this_thread::sleep_for(std::chrono::milliseconds(2));
        return until();
    };
    const auto cover = library.Load<Texture>("cover");
    const auto click = library.Load<Clip>("short");
    const auto task = LoadClip(library.PathOf("long"));
    ASSERT_TRUE(run([&] { return task.IsDone(); }));
    auto& source = world.Root().Add<SoundSource>();
    source.clip = task.Result();
    source.Play();
    loop.Run(.5);

    write(20, 4);
    EXPECT_TRUE(run([&] { return cover->width == 20 && source.clip->Length() == 4; }));
    EXPECT_EQ(cover->Read().At(3, 3), (Color32{20, 0, 0, 255}));
    EXPECT_NEAR(click->samples[0], .2 * 32768, 2);
    loop.Run(.01);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(source.Position(), .5) << "it goes on where it was";
    EXPECT_EQ(Sounds().Journal().size(), 2u) << "with the new sound";

    std::ofstream(folder / "cover.png") << "damaged";
    LogCapture log;
    EXPECT_TRUE(run([&] { return !log.Texts().empty(); }));
    EXPECT_THAT(log.Texts()[0], testing::HasSubstr("cover.png:1: damaged picture"));
    EXPECT_EQ(cover->width, 20) << "a mistake doesn't empty the picture";
    std::filesystem::remove_all(folder);
}

// The real path with threads: SDL's dummy driver calls back like a device.
TEST(Sound, PlaysThroughADeviceAndGoesOnWithoutIt) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    FrameLoop loop;
    Sound& sound = Sounds();
    World world(loop);
    auto& source = world.Root().AddChild("speaker").Add<SoundSource>();
    source.clip = Tone(30);
    ASSERT_TRUE(sound.OpenDevice());
    source.Play();
    double last = 0;
    auto play = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            loop.Run(sound.SecondsPassed());
            EXPECT_GE(source.Position(), last);
            last = source.Position();
            source.PlayOnce(Tone(0.02));
        }
    };
    play(40);
    EXPECT_GT(last, 0.1);
    sound.CloseDevice();
    const double before = last;
    play(20);
    EXPECT_GT(last, before + 0.05);
    ASSERT_TRUE(sound.OpenDevice());
    play(10);
    EXPECT_GT(sound.Clock().Blocks(), 5u);

    App().SetPaused(true);
    EXPECT_TRUE(sound.IsSilent()) << "minimised";
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    App().SetPaused(false);
    const double paused = last;
    play(1);
    EXPECT_LT(last, paused + 0.05) << "time stood still meanwhile";
    for (int i = 0; i < 1000 && sound.IsSilent(); ++i) play(1);
    EXPECT_FALSE(sound.IsSilent());
    play(20);
    EXPECT_GT(last, paused + 0.05);
    sound.CloseDevice();
    unsetenv("SDL_AUDIODRIVER");
}

// SDL's driver that writes to a file stands in for a sound server: without its folder there is none.
TEST(Sound, IsHeardOnceThereIsAServer) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "sound-server";
    std::filesystem::remove_all(folder);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "heard").c_str(), 1);
    LogCapture log;
    FrameLoop loop;
    Sound& sound = Sounds();
    Owner listener;
    loop.On(Stage::Update).Add(listener, [&, latest = sound.Time()]() mutable {
        EXPECT_GE(sound.Time(), std::exchange(latest, sound.Time())) << "the timeline never goes back";
    });
    const auto run = [&](double seconds) {  // on a slow computer
        for (const double end = sound.Time() + seconds; sound.IsSilent() && sound.Time() < end; AwaitPool())
            CatchUp(0.1);
    };
    EXPECT_FALSE(sound.OpenDevice());
    for (const char* server : {"started after the game", "restarted"}) {
        run(7);
        EXPECT_TRUE(sound.IsSilent());
        std::filesystem::create_directories(folder);
        run(4);
        EXPECT_FALSE(sound.IsSilent()) << server;
        std::filesystem::remove_all(folder);
        for (uint32_t device = 1; device < 20; ++device) sound.DeviceRemoved(device);  // only SDL knows its number
    }
    EXPECT_EQ(log.Lines().size(), 3u) << "that there is none is said once each time";
    sound.CloseDevice();
    unsetenv("SDL_AUDIODRIVER");
    unsetenv("SDL_DISKAUDIOFILE");
}
