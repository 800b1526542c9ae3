// One point of a body.
#pragma once
#include <opencv2/core/types.hpp>

#include "engine/objects/geometry.h"

namespace Lumora {

enum class Handedness { Left, Right };

struct PoseNode {
    float x = 0, y = 0;  // pixels of the frame that the pose refers to, y down
    bool isDetected = false;

    bool operator==(const PoseNode&) const = default;
    engine::vec2 ToVector2() const { return {x, y}; }
    cv::Point2d ToOpenCvPoint() const { return {x, y}; }
    std::array<float, 3> ToArray() const { return {x, y, isDetected ? 1.f : 0.f}; }
    static PoseNode FromArray(std::span<const float> values) {  // at least the three that ToArray gives
        return {values[0], values[1], std::nearbyint(values[2]) > 0};
    }
};

struct PoseNode3d {
    int x = 0, y = 0;  // pixels
    float z = 0, confidence = 0;
    bool isDetected = false;

    cv::Point2d ToPoint() const { return {double(x), double(y)}; }
    engine::vec2 ToVector2() const { return {x, y}; }
    engine::vec3 ToVector3() const { return {x, y, z}; }
    void ApplyTransform(const cv::Matx23d& affine) {
        double newX = affine(0, 0) * x + affine(0, 1) * y + affine(0, 2);
        y = int(affine(1, 0) * x + affine(1, 1) * y + affine(1, 2));
        x = int(newX);
    }
};

}  // namespace Lumora
