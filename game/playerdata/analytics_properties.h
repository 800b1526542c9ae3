// What analytics learns of songs, charts, books, results and goods: a map of properties for each. Choices go by their
// names.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/platform/analytics_values.h"
#include "game/playerdata/records/play_record.h"

namespace Durazi {

class ShopItem;

namespace AnalyticsExtensions {

using Properties = Halix::Platform::ProductAnalyticsValue;

template <class E>
std::string NameOf(E value) {
    return std::string(engine::EnumName(value));
}

Properties GetAnalyticsProperties(const MusicInfo& musicInfo);
Properties GetAnalyticsProperties(const BeatmapInfo& beatmapInfo);
Properties GetAnalyticsProperties(const BookInfo& bookInfo);
Properties GetAnalyticsProperties(const BookInfo::ChapterInfo& chapterInfo);
Properties GetAnalyticsProperties(const GoalConfig& goalConfig);  // these two throw for an unknown type
Properties GetAnalyticsProperties(const ModConfig& modConfig);
Properties GetAnalyticsProperties(const GameplayConfig& gameplayConfig);
Properties GetAnalyticsProperties(const GameStats& stats);
Properties GetAnalyticsProperties(const ShopItem& shopItem, int price);

}  // namespace AnalyticsExtensions
}  // namespace Durazi
