#include "game/devtools/visitor.h"

#include <charconv>
#include <sstream>

#include "engine/async/catch_up.h"
#include "engine/graphics/draw.h"
#include "engine/objects/enum_names.h"
#include "game/flow/main_coordinator.h"
#include "game/flow/main_initializer.h"
#include "game/tracking/detection_manager.h"

using engine::Key, engine::vec2;

namespace Durazi {

Visitor::Visitor(engine::FrameLoop& loop, engine::World& world, const std::filesystem::path& film)
    : loop_(loop), world_(world) {
    CalyraMainInitializer::isWarmStart = true;
    if (!film.empty()) people_.emplace(film);
}
Visitor::~Visitor() {
    CalyraMainInitializer::isWarmStart = false;
}

static std::optional<std::vector<double>> ReadNumbers(std::string_view text) {
    std::vector<double> numbers;
    for (const char *at = text.data(), *end = at + text.size();; ++at) {
        const auto [rest, error] = std::from_chars(at, end, numbers.emplace_back());
        if (error != std::errc() || numbers.back() < 0) return {};
        if (rest == end) return numbers;
        if (*rest != ',') return {};
        at = rest;
    }
}

std::function<void()> Visitor::Read(std::string_view step) {
    if (const auto other = others.find(step); other != others.end()) return other->second;
    if (const auto seconds = ReadNumbers(step); seconds && seconds->size() == 1)
        return [this, time = seconds->front()] { Run(time); };

    const auto end = std::min(step.find_first_of(":*"), step.size());
    const auto name = step.substr(0, end), rest = step.substr(std::min(end + 1, step.size()));
    if (name == "type" && !rest.empty()) return [this, text = std::string(rest)] { Type(text); };
    const auto numbers = ReadNumbers(rest);
    const size_t count = numbers ? numbers->size() : 0;
    const auto place = [&](size_t first) { return vec2((*numbers)[first], (*numbers)[first + 1]); };
    if (name == "click" && count == 2) return [this, at = place(0)] { Click(at); };
    if (name == "drag" && count == 4) return [this, from = place(0), to = place(2)] { Drag(from, to); };
    for (auto& key : engine::EnumTableOf<Key>())
        if (key.name == name && key.value < int(Key::Count) && (end == step.size() || count == 1))
            return [this, key = Key(key.value), time = count ? numbers->front() : 0] { Press(key, time); };
    throw std::invalid_argument(engine::Format("there is no step '{0}'", step));
}

void Visitor::Do(std::string_view steps) {
    std::vector<std::function<void()>> actions;
    std::istringstream words{std::string(steps)};
    for (std::string word; words >> word;) actions.push_back(Read(word));
    for (auto& action : actions) action();
}

void Visitor::RunFrame(double seconds) {
    engine::AwaitPool();
    if (people_) {
        for (auto& pipeline : Lumora::CvDetectionManager::All())
            if (pipeline->frameProviderType == Lumora::CvDetectionManager::FrameProviderType::Camera)
                people_->StepBefore(*pipeline);
        people_->LetPass(seconds);
    }
    loop_.Run(seconds);
    if (onFrame) onFrame();
}
void Visitor::Run(double seconds) {
    for (double time = 0; !engine::FrameLoop::Reached(time, seconds); time += frame) RunFrame(frame);
}

void Visitor::Press(Key key, double seconds) {
    engine::Inputs().Press(key);
    Run(seconds);
    engine::Inputs().Release(key);
    RunFrame(frame);
}
void Visitor::Type(const std::string& text) {
    for (const char letter : text) {
        engine::Inputs().Type({letter});
        RunFrame(frame);
    }
}

void Visitor::Point(vec2 place) {
    const vec2 screen = engine::ScreenSize();
    engine::Inputs().MovePointer({place.x, screen.y - place.y});
    RunFrame(frame);
}
void Visitor::Click(vec2 place) {
    Point(place);
    Press(Key::PointerLeft);
}
void Visitor::Drag(vec2 from, vec2 to) {
    constexpr double seconds = 1. / 3;
    Point(from);
    engine::Inputs().Press(Key::PointerLeft);
    for (double time = 0; time < seconds; time += frame) Point(glm::mix(from, to, float(time / seconds)));
    Point(to);
    engine::Inputs().Release(Key::PointerLeft);
    RunFrame(frame);
}

void Visitor::OpenMenus() {
    world_.Load(engine::Content().Load<engine::Node>("menus/menu")).Forget();
    RunFrame(.05);
    AwaitMenus();
}
void Visitor::AwaitMenus() {
    Await([] { return bool(MainCoordinator::ActiveInstance); });
}
void Visitor::Await(const std::function<bool()>& isThere) {
    for (int frames = 0; !isThere(); RunFrame(0))
        if (++frames > 1000) throw std::runtime_error("what should come doesn't");
}

}  // namespace Durazi
