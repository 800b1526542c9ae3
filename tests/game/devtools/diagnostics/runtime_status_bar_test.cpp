// The status bar with its drawer, as every scene has them.
#include "game/devtools/diagnostics/runtime_status_bar.h"

#include <gtest/gtest.h>

#include "engine/async/catch_up.h"
#include "engine/base/log.h"
#include "engine/input/touch.h"
#include "engine/program/application.h"
#include "engine/program/content.h"
#include "engine/program/pictures.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"
#include "game/devtools/diagnostics/debug_field_page.h"
#include "game/devtools/diagnostics/debug_option_pane.h"
#include "game/devtools/diagnostics/pipeline_status_reporter.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/text_files.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/widgets/dropdown.h"
#include "game/ui/widgets/face.h"

using namespace RuntimeStatus;
using namespace Lumora::UI;
using engine::Key;
using Lumora::GlobalOptions;

namespace {

struct StatusBar : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    RuntimeStatusBar* bar = nullptr;

    StatusBar() {
        GlobalOptions::Shared().enableInternalFeatures = true;
        engine::AddContent(library);
        engine::SetScreenSize({1280, 720});
        bar = &Instantiate(*library.Load<RuntimeStatusBar>("devtools/status_bar"), world.Root());
        Run(.1);
    }
    ~StatusBar() override {
        Lumora::SaveLoadUtils::Delete(Lumora::DebugFieldManager::folder, Lumora::DebugFieldManager::dataKey);
        GlobalOptions::Shared().ResetToDefaults();
    }

    void Run(double seconds, float pictureTime = .05f) {
        for (double end = loop.Time() + seconds; !engine::FrameLoop::Reached(loop.Time(), end);) {
            engine::CatchUp(double(pictureTime));
            engine::ShownPictures().Add({pictureTime, pictureTime});
        }
    }
    void Press(std::initializer_list<Key> keys, double wait = .1) {
        for (Key key : keys) {
            engine::Inputs().Press(key);
            engine::Inputs().Release(key);
            Run(wait);
        }
    }
    template <class T>
    std::vector<T*> Shown() {
        return world.Root().GetInTree<T>();
    }
    std::string PageName() { return Shown<Page>().at(0)->GetName(); }
    void Open(const char* page) {
        bar->SetRunning(true);
        bar->SetDetailsEnabled(true);
        Run(.1);
        for (auto* face : Shown<Durazi::Face>())
            if (face->textLabel && face->textLabel->text == page)
                face->GetNode().Get<engine::Button>()->clicked.Raise();
        Run(.1);
        ASSERT_EQ(PageName(), page);
    }
};

}  // namespace

TEST_F(StatusBar, TellsWhatTheLatestIntervalMeasured) {
    bar->SetModelBytes(std::array<uint8_t, 3>{'a', 'b', 'c'});
    bar->SetRunning(true);
    Run(.3);  // the first interval is short
    EXPECT_NE(bar->label->text.find(" 1280x720 20.0FPS <50ms "), std::string::npos) << bar->label->text;
    bar->AddMetricSample("b", 10, "ms", false, true, false);
    bar->AddMetricSample("A", 4, "ms", true, false, true);
    bar->AddMetricSample("b", 20, "ms", false, true, false);
    Run(2.1);
    EXPECT_NE(bar->label->text.find("MB A: 4ms 0.5FPS b: <20ms A9993E"), std::string::npos) << bar->label->text;
    Run(5, .25f);  // the game runs several frames for each picture
    EXPECT_NE(bar->label->text.find(" 4.0FPS <250ms "), std::string::npos) << bar->label->text;

    RuntimeStatusBar& second = Instantiate(*library.Load<RuntimeStatusBar>("devtools/status_bar"), world.Root());
    const engine::Ref<RuntimeStatusBar> other = second;
    Run(.1);
    EXPECT_FALSE(other);
    EXPECT_EQ(Lumora::RuntimeStatusBar::instance, bar);
}

TEST_F(StatusBar, OpensForDevelopersOnly) {
    const std::initializer_list<Key> remote = {Key::Up, Key::Up, Key::Down, Key::Down, Key::Left, Key::Right};
    for (bool isForDevelopers : {false, true}) {
        GlobalOptions::Shared().enableInternalFeatures = isForDevelopers;
        Press({Key::F4}, 1);
        EXPECT_TRUE(bar->IsRunning());
        bar->bar->clicked.Raise();
        EXPECT_EQ(bar->GetDetailsEnabled(), isForDevelopers);
        Press({Key::F4}, 1);
        EXPECT_FALSE(bar->IsRunning());
        EXPECT_FALSE(bar->GetDetailsEnabled());
        Press({Key::F4, Key::F4}, .2);
        EXPECT_TRUE(bar->IsRunning());
        EXPECT_EQ(bar->GetDetailsEnabled(), isForDevelopers);
        Run(1);
        Press({Key::F4}, 1);
        Press(remote, .2);
        EXPECT_EQ(bar->IsRunning(), isForDevelopers);
    }
    bar->SetRunning(false);
    engine::TouchCount() = 3;
    Run(.9);
    EXPECT_FALSE(bar->IsRunning());
    Run(.3);
    EXPECT_TRUE(bar->IsRunning());
}

TEST_F(StatusBar, EditsOptionsWithoutThePageBelow) {
    using Halix::KeyboardNavigation::KeyboardNavigationController;
    int heardBelow = 0;
    auto& below = world.Root().AddChild("page").Add<KeyboardNavigationController>();
    below.OnKey.Add(below, [&](KeyboardNavigationController::Key) { ++heardBelow; });

    Open("Tracking");
    DebugInputRow* delay = nullptr;
    for (auto* row : Shown<DebugInputRow>())
        if (row->fieldTitle->text == "dewarpRecoveryDelay") delay = row;
    auto type = [&](const char* text) {
        delay->inputField->GetNode().Get<engine::Button>()->clicked.Raise();
        Run(.1);
        engine::Inputs().Type(text);
        Press({Key::Backspace});  // belongs to the text, as Escape and Enter
        Press({Key::Enter});
    };
    type("12");
    EXPECT_EQ(delay->inputField->text, "01");
    type("x5");
    EXPECT_EQ(log.Texts().back(), "Invalid Input 01x");
    EXPECT_EQ(PageName(), "Tracking");

    Durazi::Dropdown* mode = nullptr;
    for (auto* row : Shown<DebugDropdownRow>())
        if (row->fieldTitle->text == "continuousAutoTiltMode") mode = row->dropdown.Get();
    mode->button->clicked.Raise();
    Run(.1);
    Press({Key::Down, Key::Down, Key::Enter}, .2);
    EXPECT_EQ(mode->label->text, "Recovery");
    Run(.2);
    Press({Key::Enter}, .2);  // on "Save"
    EXPECT_EQ(GlobalOptions::Shared().continuousAutoTiltMode, 2);
    EXPECT_EQ(GlobalOptions::Shared().dewarpRecoveryDelay, 1);
    EXPECT_EQ(PageName(), "Developers");
    Press({Key::Escape});
    EXPECT_EQ(PageName(), "Developers");

    Open("Tracking");
    Press({Key::F4}, 1);
    EXPECT_EQ(heardBelow, 0);
    Press({Key::Up});
    EXPECT_EQ(heardBelow, 1);
    bar->SetRunning(true);
    bar->SetDetailsEnabled(true);
    Press({Key::Escape});
    EXPECT_EQ(PageName(), "Developers");  // the pages of the last time are gone
}

TEST_F(StatusBar, ChangesThePipeline) {
    struct SilentDetector : Lumora::CvDetector {
        void ExecuteDetectionIfNeeded(const Lumora::ProcessFrame&, bool, double) override {}
    };
    engine::Node& node = world.Root().AddChild("tracking");
    auto& manager = node.Add<Lumora::CvDetectionManager>();
    manager.autoStart = false;
    std::vector<SilentDetector*> detectors;
    for (int i = 0; i < 3; ++i) {
        detectors.push_back(&static_cast<SilentDetector&>(node.Add(engine::ClassOf<SilentDetector>())));
        manager.AddDetector(*detectors.back());
    }
    node.Add<Lumora::PipelineStatusReporter>();
    Open("Camera");
    auto& pane = *Shown<RuntimeDebugOption::DebugOptionPane>().at(0);

    for (auto [option, frameLimit] : {std::pair{2, 30}, {1, 60}, {0, 0}}) {
        pane.fpsDropdown->ValueChangedByUser.Raise(option);
        EXPECT_EQ(engine::App().frameLimit, frameLimit);
        EXPECT_EQ(engine::App().vSyncCount, 0);
    }
    engine::App().vSyncCount = 1;
    pane.frameResolutionDropdown->ValueChangedByUser.Raise(3);
    EXPECT_EQ(GlobalOptions::Shared().frameResolution, (Lumora::Resolution{640, 480}));

    std::string heard;
    auto hear = [&] {
        heard.clear();
        for (size_t i = 0; i < detectors.size(); ++i) {
            int count = 0;
            manager.captureCvDetection.Add(manager, [&](const auto&) { ++count; });
            detectors[i]->OnCaptureCvDetection(std::make_shared<Lumora::CvDetection>());
            manager.captureCvDetection.Remove(manager);
            heard += std::to_string(count);
        }
        return heard;
    };
    EXPECT_EQ(hear(), "111");
    for (const char* expected : {"010", "001", "100"}) {
        pane.cyclePrimaryDetectorButton->clicked.Raise();
        EXPECT_EQ(hear(), expected);
    }
    Run(.1);
    EXPECT_TRUE(bar->pipelineStatus.starts_with("C2P2F: ")) << bar->pipelineStatus;
}
