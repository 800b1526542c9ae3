// A network file at work: numbers in, numbers out, on the TensorFlow Lite library. One thread at a time.
#pragma once
#include <opencv2/core/mat.hpp>

struct TfLiteDelegate;
struct TfLiteInterpreter;
struct TfLiteModel;
struct TfLiteTensor;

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
    template <class T, void (*free)(T*)>
    struct Free {
        void operator()(T* object) const { free(object); }
    };
    static void DeleteModel(TfLiteModel*);
    static void DeleteDelegate(TfLiteDelegate*);
    static void DeleteInterpreter(TfLiteInterpreter*);
    void LogIOInfo() const;
    void FindOutputs();

    const std::vector<uint8_t> file_;  // read from while the network lives
    std::unique_ptr<TfLiteModel, Free<TfLiteModel, DeleteModel>> model_;
    std::unique_ptr<TfLiteDelegate, Free<TfLiteDelegate, DeleteDelegate>> delegate_;
    std::unique_ptr<TfLiteInterpreter, Free<TfLiteInterpreter, DeleteInterpreter>> interpreter_;
    cv::Mat input_, nodeMaps_, pafMaps_;
};

}  // namespace Lumora
