#include "game/platform/analytics_services.h"

#include "engine/async/service.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/storage.h"
#include "game/core/edition.h"

namespace Durazi {

using Properties = ProductAnalyticsValue;

static Properties AsTexts(const Properties& properties) {
    Properties::Members texts;
    for (auto& [key, value] : properties.GetMembers()) texts.emplace_back(key, value.ToString());
    return texts;
}

// ---- the record

AnalyticsRecorder& AnalyticsRecorder::Instance() {
    return engine::Service<AnalyticsRecorder>();
}
void AnalyticsRecorder::KeepFile(const std::filesystem::path& path) {
    file_ = std::make_shared<std::ofstream>(path);
    if (!*file_) {
        engine::LogWarning("What players do isn't recorded: {0} can't be written", path.string());
        file_.reset();
        return;
    }
    writer_.emplace();
}
void AnalyticsRecorder::Record(const char* service, const char* call, const std::string& name,
                               const Properties& properties) {
    Properties line{{"service", service}, {"call", call}, {"name", name}, {"properties", properties}};
    if (properties.GetMembers().empty()) line.Set("properties", Properties::Members());
    if (writer_)
        writer_->Do([file = file_, line = std::move(line)] { *file << line.ToJsonString() << std::endl; });
    else
        lines_.push_back(line.ToJsonString());
}

// ---- product analytics

static void Tell(const char* call, const std::string& name, const Properties& properties) {
    AnalyticsRecorder::Instance().Record("product_analytics", call, name, properties);
}

ProductAnalytics& ProductAnalytics::Instance() {
    return engine::Service<ProductAnalytics>();
}
void ProductAnalytics::Initialize(const std::string& token) {
    isInitialized_ = true;
    Tell("initialize", token, {});
}
std::string ProductAnalytics::DistinctId() const {
    constexpr const char* key = "productAnalyticsId";
    if (!engine::Prefs().Has(key)) engine::Prefs().SetText(key, engine::NewUuid());
    return engine::Prefs().GetText(key);
}
void ProductAnalytics::Track(const std::string& eventName, const Properties& properties) {
    Properties all = superProperties_;
    all.Merge(properties);
    Tell("track", eventName, all);
}
void ProductAnalytics::PeopleSet(const Properties& properties) {
    Tell("people_set", {}, properties);
}
void ProductAnalytics::PeopleSetOnce(const Properties& properties) {
    Tell("people_set_once", {}, properties);
}
void ProductAnalytics::Register(const std::string& key, const Properties& value) {
    superProperties_.Set(key, value);
    Tell("register", key, {{key, value}});
}
void ProductAnalytics::RegisterOnce(const std::string& key, const Properties& value) {
    const auto& known = superProperties_.GetMembers();
    if (std::ranges::find(known, key, &Properties::Member::first) == known.end()) superProperties_.Set(key, value);
    Tell("register_once", key, {{key, value}});
}

// ---- the other two

void CustomerEngagement::ChangeUser(const std::string& externalId) {
    AnalyticsRecorder::Instance().Record("engagement", "change_user", externalId, {});
}
void CustomerEngagement::SetCustomUserAttribute(const std::string& key, const Properties& value) {
    AnalyticsRecorder::Instance().Record("engagement", "set_custom_user_attribute", key, {{key, value.ToString()}});
}
void CustomerEngagement::LogCustomEvent(const std::string& eventName, const Properties& properties) {
    AnalyticsRecorder::Instance().Record("engagement", "log_custom_event", eventName, AsTexts(properties));
}

bool DeepLinkAttribution::ShouldSetup() {
    return !PlatformUtils::IsOnTv() && (PlatformUtils::IsOnAndroidDevice() || PlatformUtils::IsOnIosDevice());
}
void DeepLinkAttribution::SetRequestMetadata(const std::string& key, const std::string& value) {
    AnalyticsRecorder::Instance().Record("attribution", "set_request_metadata", key, {{key, value}});
}
void DeepLinkAttribution::SendCustomEvent(const std::string& eventName, const Properties& customData) {
    AnalyticsRecorder::Instance().Record("attribution", "send_custom_event", eventName, AsTexts(customData));
}

}  // namespace Durazi
