// What analytics learns of the players, as it is recorded.
#include "game/playerdata/analytics_events.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/program/content.h"
#include "game/core/edition.h"
#include "game/core/singleton_spawner.h"
#include "game/playerdata/backend/song_purchases.h"
#include "game/playerdata/player_data_manager.h"
#include "game/playerdata/records/player_preference.h"
#include "game/playerdata/shop.h"

using namespace Durazi;

namespace {

struct Analytics : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    engine::Node* services = nullptr;

    Analytics() {
        engine::AddContent(library);
        std::filesystem::remove_all(folder);
        engine::SetDataFolder(folder);
        Start();
    }
    ~Analytics() override {
        SetEdition(Edition::Desktop);
        engine::SetDataFolder(before);
        std::filesystem::remove_all(folder);
    }
    void Start() {
        if (services) services->Destroy();
        loop.Run(0.01);
        services = &Instantiate(*library.Load<engine::Node>("singletons/common"), world.Root());
        loop.Run(0.01);
        AnalyticsRecorder::Instance().Clear();
    }
    // The calls since the last question: "track purchase_shop_item {…}", without what comes with every event.
    std::vector<std::string> Told(const std::string& service = "product_analytics") {
        std::vector<std::string> told;
        for (auto& line : AnalyticsRecorder::Instance().Lines()) {
            const std::string mark = "{\"service\": \"" + service + "\", \"call\": \"";
            if (!line.starts_with(mark)) continue;
            const size_t call = mark.size(), name = line.find("\"name\": \"") + 9,
                         rest = line.find("\"properties\": ") + 14;
            std::string text = line.substr(call, line.find('"', call) - call);
            text += " " + line.substr(name, line.find('"', name) - name) + " ";
            const size_t common = line.find("\"build_info_cloud_build_target_name\": \"\"");
            const size_t own = common == line.npos ? rest : common + 40;
            told.push_back(text + line.substr(own, line.size() - 1 - own));
        }
        AnalyticsRecorder::Instance().Clear();
        return told;
    }
    const std::filesystem::path before = engine::DataFolder(), folder = before / "analytics";
};

using Lines = std::vector<std::string>;

}  // namespace

TEST_F(Analytics, SayWhatWasPlayed) {
    const auto book = library.Load<BookInfo>("books/first_lights");
    GameplayConfig config;
    config.bookInfo = book;
    config.chapterInfo = &*std::ranges::find(book->chapters, "first-lights-3", &BookInfo::ChapterInfo::id);
    config.musicInfo = config.chapterInfo->musicInfo;
    config.beatmapInfoId = "no-such-chart";
    AnalyticsManagerViewNavigation::TrackEnterGame(config);
    const std::string told = Told().at(0);
    for (auto part : {"track enter_game ", R"("goal_MaxCombo": true, "goal_MaxCombo_int_val": 40)",
                      R"("mod_LargeSlash": true, "mod_LargeSlash_float_val": 1.5)", R"("music_is_tutorial": false)",
                      R"("num_of_players": 1)"})
        EXPECT_NE(told.find(part), told.npos) << part << " in " << told;
    EXPECT_EQ(told.find("beatmap_id"), told.npos);
}

TEST_F(Analytics, SayWhatWasBought) {
    SongPackShopItem pack;
    pack.itemId = "pack-evening";
    struct Purchase {
        Lines songs, granted;
        std::vector<int> prices;
        Lines told;
    };
    const auto single = [](const char* song, int price) {
        return engine::Format(
            "track purchase_shop_item , \"purchase_type\": \"song_pack_single\", \"price_type\": "
            "\"Gems\", \"price_count\": {0}, \"item_id\": \"pack-evening:{1}\"",
            price, song);
    };
    const Purchase purchases[] = {
        {{"copper-fox", "night-courier"}, {"copper-fox", "cover"}, {10, 3}, {single("copper-fox", 13)}},
        {{"a", "b", "c", "d"}, {"a", "b", "c"}, {20, 10, 4}, {single("a", 11), single("b", 11), single("c", 11)}},
        {{"a", "b"},
         {"a", "b", "cover"},
         {20, 10, 4},
         {"track purchase_shop_item , \"purchase_type\": \"song_pack\", \"song_count\": 2, \"template_type\": "
          "\"SongPack\", \"price_type\": \"Gems\", \"price_count\": 130, \"item_id\": \"pack-evening\""}}};
    bool isFirst = true;
    for (auto& [songs, granted, prices, expected] : purchases) {
        pack.musicInfoIds = songs;
        PurchaseSongsResponse response;
        response.musicInfoIds = granted;
        response.serverPrices = prices;
        AnalyticsManagerShop::TrackShopPurchaseSongPack(pack, 130, response);
        Lines told = Told();
        if (std::exchange(isFirst, false)) {  // only the first purchase ever says where the player came from
            EXPECT_TRUE(told.back().starts_with("track branch_purchase "));
            told.pop_back();
        }
        for (auto& line : told) line.pop_back();
        EXPECT_EQ(told, expected);
    }
}

TEST_F(Analytics, SaySomeThingsOnlyOnce) {
    for (auto edition : {Edition::Desktop, Edition::Android}) {
        SetEdition(edition);
        PlayerDataManager::Instance()->ScopedPlayerPreferenceModification(
            [](auto& preference) { preference.appState.hasSentBranchFirstOpenEvent = false; });
        AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton();
        const bool hasService = edition == Edition::Android;
        EXPECT_EQ(Told("attribution").size(), hasService ? 2u : 0u);
        AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton();
        EXPECT_EQ(Told().size(), 1u);
    }
    SetEdition(Edition::Desktop);
    PlayerDataManager::Instance()->ScopedPlayerPreferenceModification(
        [](auto& preference) { preference.appState.hasSentBranchFirstOpenEvent = false; });
    const Lines start{"track click_welcome_page_start_button }"}, both{start[0], "track branch_first_open }"};
    AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton();
    EXPECT_EQ(Told(), both);
    Start();
    AnalyticsManagerAppLifeCycle::TrackClickWelcomePageStartButton();
    EXPECT_EQ(Told(), start);
}

TEST_F(Analytics, SayWhatPlayersAreAndChoose) {
    struct Case {
        std::function<void()> tell;
        Lines told;
    };
    const Case cases[] = {
        {[] { AnalyticsManagerExpPath::TrackExpPathRedeemLevelSuccess(2, true, {SimpleRewardType::Gems, "gems50x2"}); },
         {"track exp_path_redeem_level_success , \"level\": 2, \"is_premium\": true, \"reward_type\": \"Gems\", "
          "\"reward_id\": \"gems50x2\", \"gems_count\": 50}"}},
        {[] { AnalyticsManagerSkinSystem::TrackSkinPickHat(HatSkinType::Christmas); },
         {"track skin_system_pick_hat_skin_type , \"hat_skin_type\": \"Christmas\"}",
          "people_set  {\"user_last_hat_skin_type\": \"Christmas\"}"}},
        {[] { AnalyticsManagerSurvey::TrackSurveyFinish(1.5f, {"rhythm", "ArVr"}); },
         {"track survey_finish , \"survey_duration\": 1.5, \"survey_rhythm\": true, \"survey_arvr\": true}",
          "people_set  {\"survey_duration\": 1.5, \"survey_rhythm\": true, \"survey_arvr\": true}"}},
        {[] { AnalyticsManagerAccount::TrackAccountUnlink(); },
         {"track account_unlink_finish }", "people_set  {\"user_login_method\": \"none\"}"}},
        {[] { AnalyticsManagerStarPath::TrackShardBoxChoicePick(BeatmapDifficulty::Easy, BeatmapDifficulty::Hard); },
         {"track shard_box_choice_pick , \"picked_type\": \"Easy\", \"not_picked_type\": \"Hard\", \"prefer_normal\": "
          "false, \"prefer_easy\": true, \"prefer_hard\": false}"}}};
    for (auto& [tell, told] : cases) {
        tell();
        EXPECT_EQ(Told(), told);
    }
    EXPECT_THROW(AnalyticsManagerExpPath::TrackExpPathRedeemLevelSuccess(1, false, {SimpleRewardType(7), ""}),
                 std::out_of_range);
}

TEST_F(Analytics, KnowWhoTheyAreTold) {
    AnalyticsManager& hub = *AnalyticsManager::Instance();
    hub.SetSuperProperty({{"season", "winter"}}, true);
    hub.SetSuperProperty({{"season", "spring"}}, true);
    Told();
    hub.TrackEvent("seen", {{"mixpanel_distinct_id", "of a link"}});  // keeps its place
    AnalyticsManagerSettings::TrackPlayFabLogin("7F3A");
    const auto lines = AnalyticsRecorder::Instance().Lines();
    EXPECT_NE(
        lines.at(0).find(R"("season": "winter", "calyra_app_version": "2.0.0", "mixpanel_distinct_id": "of a link")"
                         ""),
        std::string::npos)
        << lines[0];
    EXPECT_EQ(Told("engagement").at(1), "change_user 7F3A {}");

    // The services know the player for the whole run, whatever happens to the hub.
    Start();
    TrackEvent("later");
    EXPECT_NE(AnalyticsRecorder::Instance().Lines().at(0).find("\"user_playfab_id\": \"7F3A\""), std::string::npos);
}
