// A network file at work: numbers in, numbers out, on the TensorFlow Lite library. One thread at a time.
#pragma once
#include <opencv2/core/mat.hpp>

struct TfLiteDelegate;
struct TfLiteInterpreter;
struct TfLiteModel;

namespace Lumora {

class PoseNetwork {
public:
    // Throws, with a text that says why, unless the file holds a pose network for pictures of this size.
    PoseNetwork(std::vector<uint8_t> file, cv::Size inputSize);
    PoseNetwork(const PoseNetwork&) = delete;

    // The network's own memory. Input: three floats a pixel. Outputs: what the latest Invoke made of it.
    cv::Mat& Input() { return input_; }
    const cv::Mat& NodeMaps() const { return nodeMaps_; }
    const cv::Mat& PafMaps() const { return pafMaps_; }

    void Invoke();
    // It follows people from picture to picture: after a jump of the picture it has to find them anew.
    void ForgetPeople();

private:
    template <class T>
    using Handle = std::unique_ptr<T, void (*)(T*)>;
    void LogIOInfo() const;
    void FindOutputs();

    const std::vector<uint8_t> file_;  // read from while the network lives
    Handle<TfLiteModel> model_{nullptr, nullptr};
    Handle<TfLiteDelegate> delegate_{nullptr, nullptr};
    Handle<TfLiteInterpreter> interpreter_{nullptr, nullptr};
    cv::Mat input_, nodeMaps_, pafMaps_;
};

}  // namespace Lumora
