// The version of the tracking library, and a log of the frame rate.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {

struct TovikInfo {
    std::string version;
    void Fields(engine::FieldList& f) { FIELDS(f, version); }

    static constexpr const char* fileName = "tovik-info";
    static const TovikInfo* GetCurrent();  // null when there is none; read once
};

// Logs each second how many pictures the one before it had.
class FpsMonitor final : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void HandlePicture();
    int pictureCount_ = 0;
    int64_t curSecond_ = -1;
};

}  // namespace Lumora
