/*
 * Turns the raw maps of a detector into labelled boxes and follows those boxes over time.
 * SSDDecoder reads each layer's maps against its anchors, collects the boxes that score high
 * enough and drops those overlapping a better one. UpdateObjectFlow then takes the detections of
 * one frame, joins them to the flows they fit best, opens flows for the rest and drops those that
 * have gone quiet. A flow keeps its items newest first, which its methods rely on, and frame times
 * are in seconds and should not run backwards.
 */
#include "game/tracking/object_detection.h"

#include "engine/base/format.h"
#include "game/tracking/image_utils.h"

namespace Lumora {

// ---- Boxes ----

std::vector<cv::Size2d> SSDDecoder::Anchors(size_t layer) const {
    const double side = std::min(imageSize.width, imageSize.height);
    auto scale = [this](size_t index) {
        if (index < scales.size()) return scales[index];
        throw std::invalid_argument(
            engine::Format("scales: there are {0}, and number {1} is needed", scales.size(), index + 1));
    };
    std::vector<cv::Size2d> anchors;
    for (double ratio : aspectRatios) {
        // The square roots keep the area the same for every ratio, with width / height equal to
        // the ratio. For side 300, scale 0.2 and ratio 4 the anchor is 120 by 30, as large as the
        // square of 60.
        anchors.emplace_back(side * scale(layer) * std::sqrt(ratio), side * scale(layer) / std::sqrt(ratio));
        if (!twoBoxesForAR1 || ratio != 1) continue;
        // The extra square lies between this layer's scale and the next: 0.2 and 0.45 give 0.3, so
        // 90 for side 300. It therefore needs one scale more than there are layers.
        const double second = side * std::sqrt(scale(layer) * scale(layer + 1));
        anchors.emplace_back(second, second);
    }
    return anchors;
}

std::vector<SSDPrediction> SSDDecoder::Decode(const std::vector<cv::Mat>& outputMaps) const {
    std::vector<SSDPrediction> predictions;
    // Each layer takes three maps in a row: confidences, classes, boxes. Left-over maps at the end
    // are ignored.
    for (size_t layer = 0; layer < outputMaps.size() / 3; ++layer)
        DecodeLayer(std::span(outputMaps).subspan(layer * 3, 3), layer, predictions);
    // Runs over all layers together and doesn't compare labels, so a box can also drop one with
    // another label.
    return GreedyNonMaxSuppression(predictions, iouThreshold);
}

static void CheckMap(const char* name, const cv::Mat& map, cv::Size size, int leastChannels) {
    // The depth matters because the maps are read through float pointers; channels beyond the
    // needed ones do no harm.
    if (map.depth() == CV_32F && map.size() == size && map.channels() >= leastChannels) return;
    throw std::invalid_argument(engine::Format("{0}: {1}x{2} with {3} channels, {4}x{5} with {6} are wanted", name,
                                               map.cols, map.rows, map.channels(), size.width, size.height,
                                               leastChannels));
}

void SSDDecoder::DecodeLayer(std::span<const cv::Mat> maps, size_t layer,
                             std::vector<SSDPrediction>& predictions) const {
    const std::vector<cv::Size2d> anchors = Anchors(layer);
    const cv::Mat &confidences = maps[0], &classes = maps[1], &boxes = maps[2];
    const int count = int(anchors.size());
    // Without aspect ratios there are no anchors, and the next line would divide by 0.
    if (count == 0) return;
    const cv::Size grid(confidences.cols / count, confidences.rows);
    // Checks the map against its own rounded size to catch columns that the anchors don't divide:
    // 10 columns with 3 anchors give a grid 3 wide, which wants 9.
    CheckMap("the confidence map", confidences, {grid.width * count, grid.height}, 1);
    CheckMap("the class map", classes, confidences.size(), int(classLabels.size()));
    CheckMap("the box map", boxes, confidences.size(), kBoxesMapChannelNumber);

    const cv::Size2d step(imageSize.width / grid.width, imageSize.height / grid.height);
    for (int x = 0; x < grid.width; ++x)
        for (int y = 0; y < grid.height; ++y)
            for (int a = 0; a < count; ++a) {
                // The anchors of a cell lie side by side, in the order in which Anchors lists
                // them; changing that order would pair boxes with the wrong anchor.
                const int column = x * count + a;
                const double score = *confidences.ptr<float>(y, column);
                if (score < confidenceThreshold) continue;
                const float* box = boxes.ptr<float>(y, column);
                const cv::Size2d anchor = anchors[size_t(a)];
                // Shifts are shares of the anchor, counted from the middle of the cell. With steps
                // of 10, cell 3 has its middle at 35; a variance of 0.1, a box value of 0.5 and an
                // anchor 60 wide move it to 38.
                const cv::Point2d center((x + 0.5) * step.width + variances[0] * box[0] * anchor.width,
                                         (y + 0.5) * step.height + variances[1] * box[1] * anchor.height);
                // The exponential keeps sizes positive, and a box value of 0 leaves the anchor's
                // size as it is.
                const cv::Size2d size(std::exp(variances[2] * box[2]) * anchor.width,
                                      std::exp(variances[3] * box[3]) * anchor.height);
                const cv::Rect2d rect = BasicUtils::CreateRect(center, size);
                // Only the rectangle's origin has to lie in the picture; a box may reach beyond
                // the far edges.
                if (rect.x < 0 || rect.x > imageSize.width || rect.y < 0 || rect.y > imageSize.height) continue;
                predictions.push_back({Label(classes.ptr<float>(y, column)), score, rect});
            }
}

const std::string& SSDDecoder::Label(const float* classValues) const {
    size_t best = 0;
    // Labels without a bias of their own count with 0. On a tie the earlier label stays, and an
    // empty label list makes at() throw.
    auto value = [&](size_t i) { return classValues[i] + (i < classBiases.size() ? classBiases[i] : 0); };
    for (size_t i = 1; i < classLabels.size(); ++i)
        if (value(i) > value(best)) best = i;
    return classLabels.at(best);
}

std::vector<SSDPrediction> SSDDecoder::GreedyNonMaxSuppression(std::vector<SSDPrediction>& predictions,
                                                               double iouThreshold) {
    // Sorts the caller's list; equal scores keep their decoding order. Boxes are then compared
    // only with kept ones: if B falls to the better A, a weaker C that overlaps only B stays.
    std::stable_sort(predictions.begin(), predictions.end(), [](auto& a, auto& b) { return a.score > b.score; });
    std::vector<SSDPrediction> kept;
    for (const SSDPrediction& prediction : predictions)
        if (std::none_of(kept.begin(), kept.end(),
                         [&](auto& better) { return Iou(better.rect, prediction.rect) > iouThreshold; }))
            kept.push_back(prediction);
    return kept;
}

double SSDDecoder::Iou(const cv::Rect2d& a, const cv::Rect2d& b) {
    const double common = (a & b).area();
    return common > 0 ? common / (a.area() + b.area() - common) : 0;
}

// ---- Flows ----

constexpr double tiny = 1e-9;  // keeps divisions finite

void ObjectFlow::AddItem(const ObjectFlowItem& item) {
    constexpr double kMaxDurationItemHistoryToCache = 4;
    // The newest item goes to the front, so old ones are dropped from the back. The loop stops at
    // the new item at the latest, so a flow isn't empty afterwards.
    itemHistory_.insert(itemHistory_.begin(), item);
    while (itemHistory_.back().frameTime < item.frameTime - kMaxDurationItemHistoryToCache) itemHistory_.pop_back();
}

std::vector<ObjectFlowItem> ObjectFlow::LatestItems(int maxCount) const {
    return {itemHistory_.begin(), itemHistory_.begin() + std::min(ItemCount(), maxCount)};
}

void ObjectFlow::SetLatestItem(const ObjectFlowItem& item) {
    if (!itemHistory_.empty()) itemHistory_.front() = item;
}

static double MeanWidth(std::span<const ObjectFlowItem> items) {
    double sum = 0;
    for (const ObjectFlowItem& item : items) sum += item.detection.rect.width;
    return items.empty() ? 0 : sum / double(items.size());
}

double ObjectFlow::AvgWidth() const {
    constexpr int kSizeMaxSamplingNumberForFlowMatching = 4;
    return MeanWidth(LatestItems(kSizeMaxSamplingNumberForFlowMatching));
}

// The mean distance of the recent centres from their common middle, in box widths. Two boxes 10
// wide with centres 8 apart are each 4 from the middle, which gives 0.4.
double ObjectFlow::RecentAvgMoveRate() const {
    constexpr double kFlowMoveRateComputationTimeWindow = 2;
    if (ItemCount() < 2) return 0;
    const double oldest = itemHistory_.front().frameTime - kFlowMoveRateComputationTimeWindow;
    // As the newest come first, the first item that is too old ends the window; the latest is
    // always within it.
    const auto end = std::find_if(itemHistory_.begin(), itemHistory_.end(),
                                  [&](const ObjectFlowItem& item) { return item.frameTime < oldest; });
    const std::span<const ObjectFlowItem> recent(itemHistory_.begin(), end);
    cv::Point2d middle;
    for (const ObjectFlowItem& item : recent) middle += OpenCVUtils::Center(item.detection.rect);
    middle /= double(recent.size()) + tiny;
    double distances = 0;
    for (const ObjectFlowItem& item : recent)
        distances += OpenCVUtils::Norm(OpenCVUtils::Center(item.detection.rect) - middle);
    return distances / double(recent.size()) / MeanWidth(recent);
}

double ObjectTrackingUtils::ComputeYChangeRatio(const ObjectFlowItem& curItem, const ObjectFlowItem& prevItem) {
    constexpr double kTimeInSecondsToSearchForNearestPreviousItemToGetMovementInformation = 0.35;
    if (curItem.frameTime - prevItem.frameTime > kTimeInSecondsToSearchForNearestPreviousItemToGetMovementInformation)
        return 0;
    const cv::Rect2d &current = curItem.detection.rect, &previous = prevItem.detection.rect;
    // Picture y grows downwards, so rising is positive: from 100 up to 80 with a width of 40 gives
    // 0.5.
    return (OpenCVUtils::Center(previous).y - OpenCVUtils::Center(current).y) / (current.width + tiny);
}

void ObjectTrackingUtils::AddNewItemIntoFlow(const ObjectDetection& detection, ObjectFlow& flow, double frameTime) {
    ObjectFlowItem item{frameTime, detection};
    // Has to happen before AddItem, after which the latest item would be this one itself.
    if (const ObjectFlowItem* latest = flow.GetLatestItem()) item.yChangeRatio = ComputeYChangeRatio(item, *latest);
    flow.AddItem(item);
}

MatchResult ObjectTrackingUtils::MatchFlowAndNewDetection(const ObjectFlow& flow, const ObjectDetection& newDetection,
                                                          double frameTime) {
    constexpr double kFlowBSizeRejectionFactor = 1.5, kMovingDribbleFlowMoveRateThres = 0.3;
    // The braces matter: minmax of a list returns copies, while the form with two arguments would
    // return references to temporaries.
    const auto [smaller, larger] = std::minmax({flow.AvgWidth(), newDetection.rect.width});
    const double ratio = larger / (smaller + tiny), width = (smaller + larger) / 2;
    // Only the size can refuse a pair: widths 20 and 32 have the ratio 1.6 and don't match.
    // Distance and time merely lower the score.
    if (ratio > kFlowBSizeRejectionFactor) return {false, 0};

    // Needs a flow with an item; UpdateObjectFlow ensures this by adding one before it stores a
    // new flow.
    const ObjectFlowItem& latest = *flow.GetLatestItem();
    const cv::Point2d way = OpenCVUtils::Center(latest.detection.rect) - OpenCVUtils::Center(newDetection.rect);
    const double sameSize = BasicUtils::Gaussian(ratio - 1, 0.3);
    // A calm flow, or one with a single item, is judged by distance in both directions. The factor
    // 2 lets its score reach 2, against 1 for a moving flow, so a close calm match wins the greedy
    // pairing. At width 40 and distance 10 with equal sizes it is about 1.21.
    if (flow.RecentAvgMoveRate() <= kMovingDribbleFlowMoveRateThres)
        return {true, 2 * sameSize * BasicUtils::Gaussian(OpenCVUtils::Norm(way), 0.25 * width)};
    // A ball that is dribbled goes up and down fast, but hardly to the side.
    return {true, BasicUtils::Gaussian(std::abs(frameTime - latest.frameTime), 0.15) * sameSize *
                      BasicUtils::Gaussian(std::abs(way.x), 2 * width)};
}

void ObjectTrackingUtils::UpdateObjectFlow(std::map<int, ObjectFlow>& flowById,
                                           const ObjectDetectionResult& newDetectionResult,
                                           int& totalNumDribbleFlowsCreated, double frameTime) {
    constexpr double kTimeInSecondsForKeepInactiveDribbleFlow = 0.5;
    std::map<int, ObjectDetection> fresh = BasicUtils::ToDictionary(newDetectionResult.detections);
    // All pairs are scored before any flow changes, so no score depends on the order of joining.
    const std::map<int, int> matches =
        TrackingUtils::GetMatch(flowById, fresh, [&](const ObjectFlow& flow, const ObjectDetection& detection) {
            return MatchFlowAndNewDetection(flow, detection, frameTime);
        });
    // extract takes the joined detections out of fresh; what is left there is new.
    for (auto [flowId, index] : matches)
        AddNewItemIntoFlow(fresh.extract(index).mapped(), flowById.at(flowId), frameTime);
    for (auto& [index, detection] : fresh) {
        ObjectFlow flow;
        // The counter belongs to the caller and only goes up here, so ids aren't reused while it
        // is kept.
        flow.flowId = totalNumDribbleFlowsCreated++;
        AddNewItemIntoFlow(detection, flow, frameTime);
        flowById[flow.flowId] = std::move(flow);
    }
    // Comes last, so flows that have just got an item stay. At frame time 10, a flow last seen at
    // 9.4 goes and one seen at 9.5 stays.
    std::erase_if(flowById, [&](auto& entry) {
        return entry.second.GetLatestItem()->frameTime < frameTime - kTimeInSecondsForKeepInactiveDribbleFlow;
    });
}

}  // namespace Lumora
