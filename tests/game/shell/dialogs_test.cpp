// Dialogs for one purpose each, as the game's templates have them.
#include "game/shell/dialogs.h"

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "game/content/content_source.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/loading_view.h"
#include "game/shell/on_demand_download.h"
#include "game/shell/privacy_notice_dialog_view.h"
#include "game/shell/server_loading_handler.h"
#include "game/shell/survey_dialog_view.h"
#include "game/shell/web_links.h"
#include "game/ui/widgets/game_buttons.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;
using engine::Ref;

namespace {

struct Dialogs : ViewStack {
    ~Dialogs() override { ContentSource::SetInstance(nullptr); }
    template <class V>
    V& Make(const char* name) {
        return Instantiate(*library.Load<V>(name), manager->GetNode());
    }
    static void Click(const Ref<engine::Button>& button) { button->clicked.Raise(); }
};

// A download whose bytes are a script: one entry a poll, and the last one stays.
struct ScriptedSource final : ContentSource {
    using Progress = ContentDownload::Progress;
    std::function<Progress(int poll)> script;
    int polls = 0;
    std::unique_ptr<ContentDownload> DownloadDependencies(const std::vector<std::string>&) override {
        struct Download final : ContentDownload {
            ScriptedSource& source;
            explicit Download(ScriptedSource& from) : source(from) {}
            Progress GetProgress() override { return source.script(++source.polls); }
        };
        return std::make_unique<Download>(*this);
    }
};

}  // namespace

TEST_F(Dialogs, ShowDownloadsUntilTheyEndStallOrAreCancelled) {
    using enum ContentDownload::State;
    struct Case {
        const char* what;
        std::function<ScriptedSource::Progress(int)> script;
        int closedAtPoll;
        bool succeeds;
        std::string message;  // of the dialog that follows
        int polls;
    };
    const Case cases[] = {
        {"already there", [](int) { return ScriptedSource::Progress{Succeeded, 0, 1}; }, 0, true, "", 1},
        {"grows a byte now and then",
         [](int poll) { return ScriptedSource::Progress{poll < 2000 ? Running : Succeeded, uint64_t(poll / 799 + 1)}; },
         0, true, "", 2000},
        {"stalls", [](int) { return ScriptedSource::Progress{Running, 7}; }, 0, false, "Connection Timed Out", 801},
        {"fails", [](int) { return ScriptedSource::Progress{Failed, 7, 0, "disk full"}; }, 0, false, "disk full", 1},
        {"fails silently", [](int) { return ScriptedSource::Progress{Failed, 7}; }, 0, false, "Unknown Error", 1},
        {"fails while the player closes it",
         [](int poll) { return ScriptedSource::Progress{poll < 10 ? Running : Failed, 7}; }, 9, false, "", 10},
    };
    for (auto& [what, script, closedAtPoll, succeeds, message, polls] : cases) {
        SCOPED_TRACE(what);
        auto source = std::make_unique<ScriptedSource>();
        auto& scripted = *source;
        scripted.script = script;
        ContentSource::SetInstance(std::move(source));
        engine::Node design("downloads");
        design.Add<OnDemandDownloadController>().loadingDialogViewTemplate =
            library.Load<LoadingDialogView>("shell/download_dialog");
        auto& controller = *Instantiate(design, world.Root()).Get<OnDemandDownloadController>();
        const auto result = controller.AsyncDownloadResources({"songs"}, *manager);
        std::string shown;
        for (int frame = 0; frame < 4000 && !result.IsDone(); ++frame) {
            loop.Run(0.011);
            auto* top = dynamic_cast<DialogView*>(&manager->TopView());
            if (!top || !top->IsActive()) continue;
            const bool isProgress = dynamic_cast<LoadingDialogView*>(top);
            if (!isProgress) shown = top->descriptionText->text;
            if (isProgress ? closedAtPoll && scripted.polls == closedAtPoll : true) Click(top->closeButton);
        }
        ASSERT_TRUE(result.IsDone());
        EXPECT_EQ(result.Result(), succeeds);
        EXPECT_EQ(shown, message);
        EXPECT_EQ(scripted.polls, polls);
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Empty);
    }
}

TEST_F(Dialogs, TellHowFarADownloadIs) {
    engine::Node page("page");
    auto& view = page.Add<LoadingView>();
    view.progressText = page.AddChild("progress").Add<engine::Text>();
    view.downloadRateText = page.AddChild("rate").Add<engine::Text>();
    view.loadingBar = page.AddChild("bar");
    view.loadingBarInside = view.loadingBar->AddChild("fill").Add<engine::Image>();
    auto& shown = *Instantiate(page, world.Root()).Get<LoadingView>();
    EXPECT_FALSE(shown.loadingBar->IsActive());
    for (auto [progress, text] : {std::pair(0.f, "0"), {0.07f, "7"}, {0.4242f, "42.42"}, {1.f, "Completed"}}) {
        shown.UpdateProgressBar(progress);
        EXPECT_EQ(shown.progressText->text, text);
        EXPECT_EQ(shown.loadingBarInside->fillAmount, progress);
    }
    EXPECT_TRUE(shown.loadingBar->IsActive());
    shown.UpdateDownloadRateInMB(2'999'999);
    EXPECT_EQ(shown.downloadRateText->text, "2 MB/s");
}

TEST_F(Dialogs, TellSupportWhoWritesAndLeadOnlyToWebPages) {
    EXPECT_EQ(WebLinks::Escape("Kim & Zoë/7"), "Kim%20%26%20Zo%C3%AB%2F7");
    auto& dialog = Make<ContactDialogView>("shell/contact_dialog");
    const engine::LogCapture log;
    const std::string address = dialog.MailAddress();
    ASSERT_EQ(log.Texts().size(), 1u);
    EXPECT_TRUE(log.Texts()[0].starts_with("Disk Space : "));
    EXPECT_TRUE(address.starts_with("mailto:?body=Please%20include%20the%20following%20ID")) << address;
    EXPECT_NE(address.find("ServerID%20%3d%20" + std::string("--local--")), std::string::npos) << address;
    EXPECT_TRUE(address.ends_with("%20MB"));
    EXPECT_FALSE(dialog.emailButton->IsActiveAndEnabled());  // there is no address to write to
}

TEST_F(Dialogs, OfferToAskAServerAgain) {
    const auto handler = library.Load<ServerLoadingHandler>("shell/server");
    PlayerDataManager::Instance()->debugSettings.usePlayFabBackend = true;
    enum class Answer { Cancelled, Error, TooLate, Done };
    struct Case {
        std::vector<Answer> answers;  // the player asks again after each but the last
        bool succeeds;
    };
    for (auto& [answers, succeeds] : {Case{{Answer::Cancelled, Answer::Done}, true},
                                      {{Answer::Error, Answer::TooLate, Answer::Done}, true},
                                      {{Answer::Error}, false}}) {
        std::vector<engine::TaskSource<>> calls;
        const auto call = [&, &answers = answers](ServerLoadingHandler::ErrorCallback onError) {
            engine::TaskSource source;
            engine::Task<> task = source.GetTask();
            const Answer answer = answers.at(calls.size());
            if (answer == Answer::Cancelled) source.Cancel();
            if (answer == Answer::Error) onError(std::make_exception_ptr(std::runtime_error("busy")));
            if (answer == Answer::Error || answer == Answer::Done) source.Set();
            calls.push_back(std::move(source));
            return task;
        };
        const auto result = handler->ExecuteServerFunctionWithErrorHandling(call, *manager, {}, 10);
        for (size_t i = 0; i < answers.size(); ++i) {
            Run(15);
            if (answers[i] == Answer::Done) break;
            ASSERT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Dialog);
            auto& dialog = dynamic_cast<DialogView&>(manager->TopView());
            Click(i + 1 < answers.size() ? dialog.proceedButton : dialog.closeButton);
        }
        Run(3);
        ASSERT_TRUE(result.IsDone());
        EXPECT_EQ(result.Result(), succeeds);
        EXPECT_EQ(calls.size(), answers.size());
        EXPECT_EQ(manager->GetNode().GetInTree<View>().size(), 1) << "only the manager itself stays";
    }
}

TEST_F(Dialogs, StayWhenAServerAnswersBelowThem) {
    PlayerDataManager::Instance()->debugSettings.usePlayFabBackend = true;
    engine::TaskSource<> call;
    const auto result = library.Load<ServerLoadingHandler>("shell/server")
                            ->ExecuteServerFunctionWithErrorHandling([&](auto) { return call.GetTask(); }, *manager);
    Run(1);
    const auto question = manager->ShowOkOrCancelLoadingDialog({.title = "Signed out"});
    call.Set();  // while it arrives
    Run(2);
    EXPECT_FALSE(question.IsDone());
    Click(dynamic_cast<DialogView&>(manager->TopView()).proceedButton);
    Run(2);
    EXPECT_EQ(question.Result(), DialogView::ActionButton::Proceed);
    EXPECT_TRUE(result.Result());
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Empty);
}

TEST_F(Dialogs, GiveTheKeysBackHoweverTheTypingEnds) {
    manager->textInputDialogView = library.Load<TextInputDialogView>("shell/text_input_dialog");
    enum class End { Click, Destroyed };
    for (const End end : {End::Click, End::Destroyed}) {
        const auto code = manager->ShowTextInputDialog({.proceedButtonText = "Go on"}, "Your code");
        Run(1);
        auto& dialog = dynamic_cast<TextInputDialogView&>(manager->TopView());
        dialog.inputField->SetEditing(true);
        Run(0.1);
        if (end == End::Click)
            Click(dialog.proceedButton);  // in the frame in which that takes the selection away
        else
            manager->PopModalView(false).Forget();
        Run(1);
        const auto question = manager->ShowOkOrCancelLoadingDialog({.proceedButtonText = "Yes"});
        Run(1);
        engine::Inputs().Press(engine::Key::Enter);
        engine::Inputs().Release(engine::Key::Enter);
        Run(1);
        EXPECT_TRUE(question.IsDone()) << int(end);
    }
}

TEST_F(Dialogs, AskForConsentOnTwoTabs) {
    auto& notice = Make<BrevantPrivacyNoticeDialogView>("shell/privacy_notice_dialog");
    const auto answer = notice.PresentWithManager(*manager);
    Run(1);
    auto& keys = *notice.KeyResponder();
    Click(notice.detailsButton);
    keys.HandleBack();
    Run(1);
    EXPECT_FALSE(answer.IsDone());
    keys.HandleBack();
    Run(1);
    EXPECT_FALSE(answer.Result());
    auto& second = Make<BrevantPrivacyNoticeDialogView>("shell/privacy_notice_dialog");
    const auto consent = second.PresentWithManager(*manager);
    Run(1);
    second.KeyResponder()->HandleEnter();
    Run(1);
    EXPECT_TRUE(consent.Result());
}

TEST_F(Dialogs, TakeUpToThreeAnswers) {
    auto& survey = Make<TaSurveyDialogView>("shell/survey_dialog");
    survey.Initialize();
    int confirmed = 0;
    survey.ConfirmButtonClicked.Add(world, [&](auto&) { ++confirmed; });
    Click(survey.confirmButton->button);
    EXPECT_EQ(confirmed, 0);
    const auto options = survey.GetNode().GetInTree<SurveyOptionItemView>();
    ASSERT_EQ(options.size(), 8u);
    EXPECT_EQ(options.back()->OptionItem().type, SurveyOptionItemType::Others);
    for (size_t i = 0; i < 4; ++i) Click(options[i]->button);
    EXPECT_EQ(survey.GetSelectedItems().size(), 3u);
    EXPECT_FALSE(options[3]->IsOn());
    Click(options[0]->button);
    Click(options[3]->button);
    EXPECT_TRUE(options[3]->IsOn());
    Click(survey.confirmButton->button);
    EXPECT_EQ(confirmed, 1);
}
