// Give any graphic round corners, or the form of a diamond with round tips, each with a radius of its own.
#pragma once
#include "engine/graphics/mesh.h"
#include "game/ui/shapes/material_modifier.h"

namespace Halix::GDUIKit {

using namespace engine;

// The shader gets the form from the vertices, so that all of them share one material.
class RoundedModifier : public Durazi::MaterialModifierBase<std::string>, public MeshModifier {
public:
    bool hasStroke = false;  // draws only an outline
    float strokeWidth = 0;
    bool useRatio = false;  // radii and stroke are shares of a length between width (0) and height (1)
    float widthHeightRatio = 0;
    float falloff = 0;  // width of the soft edge; 0: one pixel of the screen
    void Fields(FieldList&) override;
    void ModifyMesh(Mesh&) override;

protected:
    virtual bool IsDiamond() const = 0;
    virtual vec4 GetRadii() const = 0;  // as ShapeStyle has them

private:
    std::string GetModifications() const override { return IsDiamond() ? "DiamondImage" : "ShapeImage"; }
    void ApplyModifications(const std::string& shader, Material& copy) const override { copy.shader = shader; }
};

class RoundedRectModifier final : public RoundedModifier {
public:
    float tlRadius = 0, trRadius = 0, blRadius = 0, brRadius = 0;
    void Fields(FieldList&) override;

private:
    bool IsDiamond() const override { return false; }
    vec4 GetRadii() const override { return {blRadius, tlRadius, trRadius, brRadius}; }
};

class RoundedDiamondModifier final : public RoundedModifier {
public:
    float topRadius = 0, leftRadius = 0, rightRadius = 0, bottomRadius = 0;
    void Fields(FieldList&) override;

private:
    bool IsDiamond() const override { return true; }
    vec4 GetRadii() const override { return {bottomRadius, leftRadius, topRadius, rightRadius}; }
};

}  // namespace Halix::GDUIKit
