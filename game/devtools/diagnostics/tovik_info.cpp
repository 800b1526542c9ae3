#include "game/devtools/diagnostics/tovik_info.h"

#include "engine/async/service.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/objects/json.h"
#include "engine/objects/library.h"

template struct engine::Registered<Lumora::FpsMonitor>;

namespace Lumora {

static std::optional<TovikInfo> Read() {
    try {
        const auto text = engine::ReadWholeFile(engine::Content().PathOf(TovikInfo::fileName));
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

void FpsMonitor::OnUpdate() {
    const int64_t second = engine::CurrentClock().UtcTicks() / engine::Clock::ticksPerSecond;
    if (second == curSecond_) {
        ++frameCount_;
        return;
    }
    curSecond_ = second;
    if (frameCount_ > 0) engine::LogInfo("FPS: {0}", frameCount_);
    frameCount_ = 1;
}

}  // namespace Lumora
