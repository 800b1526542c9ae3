// From the world to a picture: on the window, in memory, or as data that tests read.
#pragma once
#include "engine/graphics/device.h"
#include "engine/graphics/drawable.h"

namespace engine {

// Into the window whose OpenGL ES 3 context is current. Its framebuffer needs depth, and no samples of its own.
void DrawWorld(World&, int width, int height);

// The same without a window or display. Throws when the machine has no OpenGL ES 3 at all.
Picture TakePicture(World&, int width = 1280, int height = 720);

// Only the work of it, for a program that plays without a window.
void DrawInMemory(World&, int width = 1280, int height = 720);

// The next picture that the player sees. Taking it costs a few milliseconds.
Task<Picture> CaptureScreen();

// What would be drawn on a screen of this size. The frame points into the list, the list into the world.
void ListWorld(World&, vec2 screen, DrawList&);

}  // namespace engine
