// What the game and the device it runs on offer each other. Filled before the first scene, read at any time.
#pragma once
#include <memory>
#include <string>

namespace Halix::Platform {

// Pauses and resumes body detection. The tracking library registers its own.
class DetectionDelegate {
public:
    virtual ~DetectionDelegate() = default;
    virtual void PauseAllDetection() = 0;
    virtual void ResumeAllDetection() = 0;
    virtual void PauseAllDetectionForAppState() = 0;
    virtual void ResumeAllDetectionForAppState() = 0;
    virtual void PauseAllDetectionForCamera() = 0;
    virtual void ResumeAllDetectionForCamera() = 0;
};

namespace DetectionController {  // without a delegate these do nothing
void Register(std::shared_ptr<DetectionDelegate> detectionDelegate);
void PauseAllDetection();
void ResumeAllDetection();
void PauseAllDetectionForAppState();
void ResumeAllDetectionForAppState();
void PauseAllDetectionForCamera();
void ResumeAllDetectionForCamera();
}  // namespace DetectionController

// What the game offers the device.
class GameActionDelegate {
public:
    static inline std::shared_ptr<GameActionDelegate> instance;  // none until one is installed

    virtual ~GameActionDelegate() = default;
    virtual void StopPlayingGameIfNeeded() = 0;
    virtual void ResumeStoppedGameIfNeeded() {}
    virtual void BackToInitialScreen() = 0;
    virtual bool IsInitialScreen() = 0;
    virtual void DisableAllKeyboardControl() = 0;
    virtual void RestoreDisabledKeyboardControl() = 0;
    virtual std::string GetActiveScreenName() = 0;
};

// May decide about requests to pause the game.
class GameActionCoordinator {
public:
    virtual ~GameActionCoordinator() = default;
    virtual void MarkGamePauseRequest(const std::string& reason) = 0;
    virtual void MarkGameResumeRequest(const std::string& reason) = 0;
    virtual bool ShouldPauseGame() = 0;
    virtual bool ShouldResumeGame() = 0;
};

// What the device offers the game.
class DeviceActionDelegate {
public:
    static std::shared_ptr<DeviceActionDelegate> instance;  // at first one that quits the program

    virtual ~DeviceActionDelegate() = default;
    virtual void ExitGame() = 0;
};

}  // namespace Halix::Platform
