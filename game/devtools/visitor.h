// Somebody at the keys and the pointer of a game without a window, which runs by a clock of its own: for tests and
// films.
#pragma once
#include <functional>

#include "engine/input/input.h"
#include "engine/objects/world.h"
#include "game/devtools/filmed_players.h"

namespace Durazi {

class Visitor {
public:
    // Has seen the film and the loading bar before the menus. In plays the people of another film stand before the
    // camera.
    Visitor(engine::FrameLoop& loop, engine::World& world, const std::filesystem::path& film = {});
    Visitor(const Visitor&) = delete;
    ~Visitor();

    double frame = 1. / 60;              // seconds
    std::function<void()> onFrame = {};  // after each one

    // What is done one after the other:
    //     Enter  Down  A        presses a key: all names of engine::Key
    //     Down*2                holds it for 2 seconds
    //     0.35                  lets so many seconds pass
    //     type:Ann              types a text
    //     click:640,300         in pixels of the picture, from its upper left corner
    //     drag:640,300,200,300  within a third of a second
    // and the steps of `others`. Throws before it begins when there is no such step.
    void Do(std::string_view steps);
    std::map<std::string, std::function<void()>, std::less<>> others;

    void Run(double seconds);
    void Press(engine::Key key, double seconds = 0);
    void Type(const std::string& text);
    void Click(engine::vec2 place);
    void Drag(engine::vec2 from, engine::vec2 to);

    void OpenMenus();  // ends when their first page begins to come
    void AwaitMenus();
    // No time passes, but files are read. Throws when it waits in vain.
    void Await(const std::function<bool()>& isThere);

private:
    std::function<void()> Read(std::string_view step);
    void RunFrame(double seconds);
    void Point(engine::vec2 place);

    engine::FrameLoop& loop_;
    engine::World& world_;
    std::optional<FilmedPlayers> people_;
};

}  // namespace Durazi
