// Finds and follows objects other than people, such as a ball that is dribbled: what a detection network says becomes
// boxes, and the boxes of successive pictures become flows. One thread at a time.
#pragma once
#include <opencv2/core/mat.hpp>

#include "game/tracking/numeric.h"

namespace Lumora {

struct SSDPrediction {
    std::string clazz;
    double score;
    cv::Rect2d rect;  // pixels
};

// For networks that say for each cell of several grids, and for some boxes around its middle, what is there.
class SSDDecoder {
public:
    static constexpr int kBoxesMapChannelNumber = 4;

    cv::Size2d imageSize;  // pixels
    std::vector<std::string> classLabels;
    std::vector<double> scales;        // of the boxes of each grid; one more if `twoBoxesForAR1`
    std::vector<double> aspectRatios;  // width / height of the boxes
    bool twoBoxesForAR1 = false;       // a second, larger square
    std::vector<double> variances;     // 4: how far the network's x, y, width and height reach
    double confidenceThreshold = 0;
    double iouThreshold = 0;               // boxes that overlap by more are the same object
    std::vector<double> classBiases = {};  // none: all 0

    // Three maps for each grid: confidence, classes, boxes. The best prediction first. Throws when a map has another
    // size than the others want.
    std::vector<SSDPrediction> Decode(const std::vector<cv::Mat>& outputMaps) const;

    static std::vector<SSDPrediction> GreedyNonMaxSuppression(std::vector<SSDPrediction>& predictions,
                                                              double iouThreshold);
    static double Iou(const cv::Rect2d& a, const cv::Rect2d& b);

private:
    std::vector<cv::Size2d> Anchors(size_t layer) const;
    void DecodeLayer(std::span<const cv::Mat> maps, size_t layer, std::vector<SSDPrediction>& predictions) const;
    const std::string& Label(const float* classValues) const;
};

struct ObjectDetection {
    cv::Rect2d rect;
    double score = 0;
};
struct ObjectDetectionResult {
    std::vector<ObjectDetection> detections;
};

struct ObjectFlowItem {
    double frameTime = 0;  // seconds
    ObjectDetection detection;
    double yChangeRatio = 0;  // how far it rose since the previous one, in its widths
};

// One object through time. Without an item it has no latest one.
class ObjectFlow {
public:
    int flowId = -1;

    int ItemCount() const { return int(itemHistory_.size()); }
    const std::vector<ObjectFlowItem>& GetItemHistory() const { return itemHistory_; }  // newest first
    void AddItem(const ObjectFlowItem& item);                                           // forgets those 4 s older
    const ObjectFlowItem* EarliestItem() const { return itemHistory_.empty() ? nullptr : &itemHistory_.back(); }
    const ObjectFlowItem* GetLatestItem() const { return itemHistory_.empty() ? nullptr : &itemHistory_.front(); }
    std::vector<ObjectFlowItem> LatestItems(int maxCount) const;
    void SetLatestItem(const ObjectFlowItem& item);

    double AvgWidth() const;           // of the newest four
    double RecentAvgMoveRate() const;  // how far it was from its middle in the last 2 s, in its widths

private:
    std::vector<ObjectFlowItem> itemHistory_;
};

namespace ObjectTrackingUtils {

// Continues the flows with the new detections, begins new ones, and drops those without one for half a second.
void UpdateObjectFlow(std::map<int, ObjectFlow>& flowById, const ObjectDetectionResult& newDetectionResult,
                      int& totalNumDribbleFlowsCreated, double frameTime);
MatchResult MatchFlowAndNewDetection(const ObjectFlow& flow, const ObjectDetection& newDetection, double frameTime);
double ComputeYChangeRatio(const ObjectFlowItem& curItem, const ObjectFlowItem& prevItem);
void AddNewItemIntoFlow(const ObjectDetection& detection, ObjectFlow& flow, double frameTime);

}  // namespace ObjectTrackingUtils
}  // namespace Lumora
