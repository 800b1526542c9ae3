// What developers look at in a running game. One key each shows and hides a page:
// F1 the frame times, F2 the tree of objects (PageUp and PageDown move in it), F3 the error of the sound clock.
#pragma once
#include "engine/objects/scene.h"

namespace engine {

class Text;

class Overlay : public Component {
public:
    void OnCreate() override;
    void OnUpdate() override;

private:
    enum class Page { None, FrameTimes, Objects, SoundClock };
    void Show(Page);
    std::string FrameTimesPage();
    std::string ObjectsPage();
    std::string SoundClockPage();

    Page page_ = Page::None;
    Ref<Node> panel_;
    Ref<Text> text_;
    int firstLine_ = 0;
};

void AddOverlay(World&);  // stays while scenes change

}  // namespace engine
