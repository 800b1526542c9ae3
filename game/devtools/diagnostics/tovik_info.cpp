#include "game/devtools/diagnostics/tovik_info.h"

#include "engine/async/service.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/objects/json.h"
#include "engine/program/pictures.h"
#include "game/platform/build_info.h"

template struct engine::Registered<Lumora::FpsMonitor>;

namespace Lumora {

static std::optional<TovikInfo> Read() {
    try {
        const auto text = Halix::BuildPipeline::ReadBuildRecord(TovikInfo::fileName);
        if (text) {
            engine::LogInfo("{0}: {1}", TovikInfo::fileName, *text);
            return engine::FromJson<TovikInfo>(*text);
        }
        engine::LogInfo("tovik-info.json not found");
    } catch (const std::exception&) {
        engine::LogInfo("Fail to decode TovikInfo");
    }
    return {};
}

namespace {
struct Current {
    std::optional<TovikInfo> info = Read();
};
}  // namespace
const TovikInfo* TovikInfo::GetCurrent() {
    const auto& current = engine::Service<Current>();
    return current.info ? &*current.info : nullptr;
}

void FpsMonitor::OnEnable() {
    engine::ShownPictures().shown.Add(*this, [this](const auto&) { HandlePicture(); });
}
void FpsMonitor::OnDisable() {
    engine::ShownPictures().shown.Remove(*this);
}

void FpsMonitor::HandlePicture() {
    const int64_t second = engine::CurrentClock().UtcTicks() / engine::Clock::ticksPerSecond;
    if (second == curSecond_) {
        ++pictureCount_;
        return;
    }
    curSecond_ = second;
    if (pictureCount_ > 0) engine::LogInfo("FPS: {0}", pictureCount_);
    pictureCount_ = 1;
}

}  // namespace Lumora
