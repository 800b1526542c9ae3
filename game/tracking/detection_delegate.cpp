#include "game/tracking/detection_delegate.h"

#include "engine/base/log.h"

namespace Lumora {

void CvDetectionDelegate::SetupBeforeSceneLoad() {
    Halix::Platform::DetectionController::Register(std::make_shared<CvDetectionDelegate>());
}

// One manager that fails does not keep the others from hearing of it.
template <class Act>
static void ForEachManager(const char* failure, Act act) {
    for (const engine::Ref<CvDetectionManager>& manager : CvDetectionManager::All()) {
        if (!manager || !manager->GetNode().IsActiveInHierarchy()) continue;
        try {
            act(*manager);
        } catch (const std::exception& error) {
            engine::LogError(failure, error.what());
        }
    }
}

void CvDetectionDelegate::PauseAllDetectionForIntention(DetectionPauseIntention intention) {
    ForEachManager("Error pausing detection: {0}",
                   [&](CvDetectionManager& manager) { manager.SetPauseIntention(intention); });
}

void CvDetectionDelegate::ResumeAllDetectionForIntention(DetectionPauseIntention intention) {
    // The detectors first: each scene's once, however many managers it has.
    std::vector<engine::World*> reloaded;
    ForEachManager("Error resuming detection: {0}", [&](CvDetectionManager& manager) {
        engine::World* world = manager.GetNode().GetWorld();
        if (std::find(reloaded.begin(), reloaded.end(), world) != reloaded.end()) return;
        reloaded.push_back(world);
        for (CvDetector* detector : world->Root().GetInTree<CvDetector>()) detector->Reload();
    });
    ForEachManager("Error resuming detection: {0}",
                   [&](CvDetectionManager& manager) { manager.UnsetPauseIntention(intention); });
}

}  // namespace Lumora
