// The back ends that run the pose network on a picture. One picture at a time, on any thread; the owner of a running
// prediction keeps its back end alive.
#pragma once
#include "game/bodypose/pose_decoder.h"
#include "game/bodypose/pose_models.h"

namespace Lumora {

class HalixBodyPoseDetectorBase {
public:
    virtual ~HalixBodyPoseDetectorBase() = default;
    // The frame is RGBA of any size; the poses are in its pixels.
    virtual BodyPoseResult Predict(const cv::Mat& frame) = 0;
    // The picture jumps: another camera or another part of it.
    virtual void ForgetPeople() {}
    cv::Size GetMlInputSize() const { return mlInputSize_; }

protected:
    explicit HalixBodyPoseDetectorBase(cv::Size mlInputSize) : mlInputSize_(mlInputSize) {}

    const cv::Size mlInputSize_;
    cv::Mat resized_, reusableMlInputFrame_;
    HalixBodyPoseDecoder decoder_;
};

// Makes the back end that the configuration names, without keeping the main thread waiting. Throws when there is no
// usable model. `engineNetModel` is the model for the processor ENGINE_NET.
engine::Task<std::shared_ptr<HalixBodyPoseDetectorBase>> CreateBodyPoseDetector(const engine::Owner&,
                                                                                BodyPoseDetectionConfig config,
                                                                                std::string engineNetModel,
                                                                                Resolution inputSize);

// The plug-in that drives a Rockchip network processor.
struct RknnPlugin {
    void (*Init)(const uint8_t* model, int modelSize, int* outputCount);
    void (*GetOutputSize)(int index, int* height, int* width, int* channels);
    void (*Process)(const uint8_t* input, float* nodes, float* edges);

    static RknnPlugin Load();  // throws when this machine has none
};

class RknnHalixBodyPoseDetector final : public HalixBodyPoseDetectorBase {
public:
    RknnHalixBodyPoseDetector(cv::Size inputSize, const std::vector<uint8_t>& model, const RknnPlugin& plugin);
    BodyPoseResult Predict(const cv::Mat& frame) override;

private:
    const RknnPlugin plugin_;
    cv::Mat nodeMaps_, pafMaps_;
};

}  // namespace Lumora
