// What a developer can do to a running game, beside its switches. None of these needs a page: it may be gone already.
#pragma once
#include "game/core/debug_settings.h"

namespace Durazi::Maintenance {

// ---- the program

void ReloadMainScene();  // with all services anew; they take over the switches
void FactoryReset();
void ApplyDspBufferSize(DSPBufferSize size);
void SetVSync(int rate);  // 0: off, 2: every second picture of the display
void ScreenCapture();

// ---- the account's server

void TestServerTimeout();  // tells the log how a small question ended
void PrintActivityTrackerData();

// ---- to read

std::string AvailableResolutions();
std::string LastServerException();
std::string DeepLinkMusicId();
std::string WebcamDeviceName();

}  // namespace Durazi::Maintenance
