// A page written as designers write it, and the keys that a player presses on it.
#pragma once
#include <gtest/gtest.h>

#include <list>

#include "engine/base/log.h"
#include "engine/base/storage.h"
#include "engine/input/input.h"
#include "engine/objects/library.h"
#include "engine/sound/sound.h"
#include "game/core/sfx_manager.h"
#include "game/ui/navigation/key_responder.h"

class DesignedPage : public testing::Test {
protected:
    DesignedPage() { std::filesystem::create_directories(folder); }
    ~DesignedPage() override { std::filesystem::remove_all(folder); }

    // Replaces the page before it. Problems of the text fail the test.
    engine::Node& Open(const std::string& text, const std::string& name = "page") {
        engine::WriteFileSafely(folder / (name + ".scene"), text);
        engine::Library& library = libraries.emplace_back(folder);
        const auto loaded = world.Load(library.Load<engine::Node>(name));
        for (auto& problem : library.problems) ADD_FAILURE() << problem.line << ": " << problem.message;
        frames.Run(0);
        return *loaded.Result();
    }
    void Run(double seconds, double step = .05) {
        for (double time = 0; !engine::FrameLoop::Reached(time, seconds); time += step) frames.Run(step);
    }
    void Press(engine::Key key) {
        engine::Inputs().Press(key);
        engine::Inputs().Release(key);
        frames.Run(.02);
    }
    engine::Node& Find(const std::string& name) {
        std::vector<engine::Node*> open{&world.Root()};
        for (size_t i = 0; i < open.size(); ++i) {
            if (open[i]->name == name) return *open[i];
            for (auto& child : open[i]->Children()) open.push_back(child.get());
        }
        throw std::runtime_error("the page has no " + name);
    }
    template <class T>
    T& Find(const std::string& name) {
        return *Find(name).Get<T>();
    }
    std::string Focus() {  // the control at the end of the path
        std::string name = "nothing";
        for (auto* responder : world.Root().GetInTree<Halix::KeyboardNavigation::KeyResponder>())
            if (responder->Focused()) name = responder->GetNode().name;
        return name;
    }
    // The interface's sounds are heard from now on.
    void AddSounds() {
        engine::Node& node = world.Root().AddChild("sounds");
        node.keep = true;
        node.SetActive(false);
        auto& manager = node.Add<Durazi::SfxManager>();
        manager.audioSource = node.Add<engine::SoundSource>();
        for (auto [clip, name] : {std::pair(&manager.generalSwitch, "switch"), {&manager.tooltipShow, "tooltip"}}) {
            auto sound = std::make_shared<engine::Clip>();
            sound->name = name;
            sound->samples.resize(200);
            *clip = sound;
        }
        node.SetActive(true);
    }
    static std::string Heard() {
        std::string names;
        for (auto& sound : engine::Sounds().Journal()) names += sound.clip + " ";
        return names;
    }
    // Text of buttons with these names.
    static std::string Buttons(std::initializer_list<const char*> names) {
        std::string text;
        for (const char* name : names) text += std::string(" node ") + name + " { Button {}  ButtonKeyResponder {} }";
        return text;
    }
    // Where the focus is after each arrow key, such as "A B3".
    std::string Walk(std::initializer_list<engine::Key> keys) {
        std::string places;
        for (const engine::Key key : keys) {
            Press(key);
            places += (places.empty() ? "" : " ") + Focus();
        }
        return places;
    }

    std::filesystem::path folder = engine::DataFolder() / "pages";
    engine::LogCapture log;
    std::list<engine::Library> libraries;  // one for each page: they read a file once
    engine::FrameLoop frames;
    engine::World world{frames};
};
