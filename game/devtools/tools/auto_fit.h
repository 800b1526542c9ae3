// Scales a picture to its parent, also a turned one.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {

// It multiplies where the rectangle's corners stand, so its anchors must meet in one point.
class AutoFit final : public engine::Component {
public:
    enum class FitMode { Expand, Shrink, FitWidth, FitHeight };  // covers the parent; fits into it; …
    FitMode fitMode = FitMode::Expand;
    void Fields(engine::FieldList& f) override { FIELDS(f, fitMode); }
    void OnLateUpdate() override;
};

}  // namespace Lumora
