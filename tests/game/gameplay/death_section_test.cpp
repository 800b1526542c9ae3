#include "game/gameplay/death_section.h"

#include <gtest/gtest.h>

#include "engine/animation/feedback.h"
#include "engine/ui/button.h"

using namespace Durazi;

namespace {

// Tells when a sequence is played.
class Tell final : public engine::Step {
public:
    Tell(std::string& told, std::string what) : told_(told), what_(std::move(what)) {}
    void Show(float) override {
        std::array<char, 16> time;
        std::snprintf(time.data(), time.size(), " %.1f, ", engine::Frames().Time());
        told_ += what_ + time.data();
    }

private:
    std::string& told_;
    std::string what_;
};

}  // namespace

TEST(DeathSection, CountsDownUntilThePlayerGoesOn) {
    for (auto [pressAt, expected] :
         {std::pair(100., "tick 0.0, tick 1.0, tick 2.0, tick 3.0, tick 4.0, tick 5.0, over 5.2, "),
          {2.5, "tick 0.0, tick 1.0, tick 2.0, on 2.5, "},
          {5.1, "tick 0.0, tick 1.0, tick 2.0, tick 3.0, tick 4.0, tick 5.0, on 5.1, "}}) {
        engine::FrameLoop loop;
        engine::World world(loop);
        std::string told;
        engine::Node& page = world.Root().AddChild("page");
        page.SetActive(false);
        auto& section = page.Add<DieSectionController>();
        section.dieSectionRoot = page.AddChild("root");
        section.continueMessage = section.dieSectionRoot->Add<engine::Text>();
        section.continueSection = section.dieSectionRoot->Add<engine::CanvasGroup>();
        section.continueButton = section.dieSectionRoot->Add<engine::Button>();
        const auto sequence = [&](const char* what) {
            auto& added = page.AddChild("feedbacks").Add<engine::FeedbackSequence>();
            if (*what) added.steps.push_back(std::make_unique<Tell>(told, what));
            return engine::Ref(added);
        };
        section.presentFeedbacks = sequence("");
        section.countDownTickFeedbacks = sequence("tick");
        section.countDownFinishedFeedbacks = sequence("over");
        section.continueActionFeedbacks = sequence("on");
        page.SetActive(true);

        section.Present().Forget();
        EXPECT_TRUE(section.dieSectionRoot->IsActive());
        while (loop.Time() < 7) {
            loop.Run(0.02);
            if (std::abs(loop.Time() - pressAt) < 0.01) section.continueButton->clicked.Raise();
        }
        EXPECT_EQ(told, expected);
        EXPECT_EQ(section.dieSectionRoot->IsActive(), pressAt > 7);
    }
}
