/*
 * Plays a film of a distant person through the set-up before a song and expects the set-up to
 * reach the page of actions in less than three seconds. The film is a folder with one picture,
 * painted here from a photograph and a plain background. A rehearsal then runs on it frame by
 * frame, once for each of two editions, with a frame loop, library and world of its own.
 */
#include "game/devtools/rehearsal.h"

#include <gtest/gtest.h>

#include <opencv2/imgproc.hpp>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/graphics/picture.h"
#include "engine/program/content.h"
#include "game/core/edition.h"
#include "game/core/singleton_spawner.h"
#include "game/setup/game_setup_controller.h"

using namespace Durazi;

namespace {

// Somebody whose photograph fills 60 % of the height of a wide picture.
std::filesystem::path FilmOfSomebodyFarAway() {
    const engine::Picture photo = engine::LoadPicture(engine::AssetFolder() / "bodypose/astronaut.png");
    engine::Picture picture{1720, 720, std::vector(1720 * 720, engine::Color32{40, 38, 92, 255})};
    // Both matrices use the memory of the pictures without a copy. The photograph is only read,
    // though OpenCV wants a pointer that is not const; what is drawn into the room lands in the
    // picture itself.
    const cv::Mat person(photo.height, photo.width, CV_8UC4, const_cast<engine::Color32*>(photo.pixels.data()));
    cv::Mat room(picture.height, picture.width, CV_8UC4, picture.pixels.data());
    // 432 is 60 % of 720. The square is centred: (1720 - 432) / 2 = 644 and (720 - 432) / 2 = 144.
    // The target already has the right size and type, so OpenCV fills it in place instead of
    // allocating another.
    cv::resize(person, room({644, 144, 432, 432}), {432, 432}, 0, 0, cv::INTER_AREA);
    const auto folder = engine::DataFolder() / "film";
    std::filesystem::create_directories(folder);
    engine::SavePng(picture, folder / "0.png");
    return folder;
}

}  // namespace

// With the network that each edition uses, and the pages before the song.
TEST(FilmRehearsal, APersonInAFilmIsLetIntoTheSong) {
    const auto film = FilmOfSomebodyFarAway();
    for (Edition edition : {Edition::Desktop, Edition::Windows}) {
        SCOPED_TRACE(edition == Edition::Desktop ? "Desktop" : "Windows");
        SetEdition(edition);
        const engine::LogCapture log;
        engine::FrameLoop frames;
        engine::Library library{engine::AssetFolder()};
        engine::AddContent(library);
        engine::World world{frames};
        MusicInfo song;
        song.beatmapInfos.push_back(std::make_unique<BeatmapInfo>());
        GameplayConfig config;
        config.musicInfo = SilentSong(song, 20);
        config.gameModeInfo = library.Load<GameModeInfo>("config/catch_mode");
        Rehearsal play(frames, world, config, film);
        // Both steps are switched on here, since the test is about getting through them.
        play.Setup().skipPlayerPositionSetup = play.Setup().skipActionSetup = false;
        while (play.Setup().GetSetupState() != GameSetupState::ActionSetupPage && frames.Time() < 6) play.Run(1 / 60.);
        // The loop gives up after 6 seconds, so a person who is not recognised makes the test fail
        // here instead of running forever.
        EXPECT_LT(frames.Time(), 3);
        SingletonSpawner::KillAllSingletons();
    }
    // The edition is set for the whole program, so later tests get Desktop back.
    SetEdition(Edition::Desktop);
}
