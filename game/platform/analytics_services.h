// The three services that learn what players do. None can be reached from here, so nothing leaves this machine: what
// they would be told is recorded, a line for each call.
#pragma once
#include <filesystem>
#include <fstream>

#include "game/platform/analytics_values.h"
#include "game/platform/job_thread.h"

namespace Durazi {

using Halix::Platform::ProductAnalyticsValue;

// {"service": "engagement", "call": "change_user", "name": "7F3A", "properties": {}}
class AnalyticsRecorder {
public:
    static AnalyticsRecorder& Instance();

    // From now on the lines go to this file, which begins anew. Otherwise, as in tests and tools, they stay in memory.
    void KeepFile(const std::filesystem::path& path);
    void Record(const char* service, const char* call, const std::string& name,
                const ProductAnalyticsValue& properties);
    const std::vector<std::string>& Lines() const { return lines_; }  // in memory
    void Clear() { lines_.clear(); }

private:
    std::vector<std::string> lines_;
    std::shared_ptr<std::ofstream> file_;
    std::optional<Halix::Platform::JobThread> writer_;
};

// Events with their properties, and what is known of each player.
class ProductAnalytics {
public:
    static ProductAnalytics& Instance();

    void Initialize(const std::string& token);
    bool IsInitialized() const { return isInitialized_; }
    std::string DistinctId() const;  // of this installation: random, and stays

    void Track(const std::string& eventName, const ProductAnalyticsValue& properties);
    void PeopleSet(const ProductAnalyticsValue& properties);
    void PeopleSetOnce(const ProductAnalyticsValue& properties);  // keeps what is there
    // Super properties come with every later event. They last for the run.
    void Register(const std::string& key, const ProductAnalyticsValue& value);
    void RegisterOnce(const std::string& key, const ProductAnalyticsValue& value);

private:
    bool isInitialized_ = false;
    ProductAnalyticsValue superProperties_;
};

// Sends players news that fits them. It knows values as texts only.
struct CustomerEngagement {
    static void ChangeUser(const std::string& externalId);
    static void SetCustomUserAttribute(const std::string& key, const ProductAnalyticsValue& value);
    static void LogCustomEvent(const std::string& eventName, const ProductAnalyticsValue& properties);
};

// Learns which link or advertisement has led somebody to the game.
struct DeepLinkAttribution {
    static bool ShouldSetup();  // it knows phones only
    static void SetRequestMetadata(const std::string& key, const std::string& value);
    static void SendCustomEvent(const std::string& eventName, const ProductAnalyticsValue& customData);
};

}  // namespace Durazi
