// samples/chapter_page: every chapter before its start. Start leads to the next one, Back to the one before.
#include "game/content/config/game_configs_manager.h"
#include "game/menus/songs/music_customization_view.h"
#include "game/shell/view_manager.h"

namespace Durazi {

class ChapterPageSample final : public engine::Component {
public:
    engine::Ref<ViewManager> views;
    engine::Asset<MusicCustomizationView> page;
    engine::Asset<BasicAddressableConfig> config;  // names the books
    std::string first;                             // the id of a chapter; empty: from the beginning
    void Fields(engine::FieldList& f) override { FIELDS(f, views, page, config, first); }
    void OnStart() override { Run().Forget(); }

private:
    struct Chapter {
        GameModeType mode;
        engine::Asset<BookInfo> book;
        const BookInfo::ChapterInfo& info;
    };
    engine::Task<> Run() {
        std::vector<Chapter> chapters;
        size_t shown = 0;
        const BookCollectionConfig& books = config->bookCollectionConfig;
        for (auto [mode, ofMode] :
             {std::pair(GameModeType::Slash, &books.slashBooks), {GameModeType::Catch, &books.catchBooks}})
            for (auto& book : *ofMode)
                for (auto& info : book->chapters) {
                    if (info.id == first) shown = chapters.size();
                    chapters.push_back({mode, book, info});
                }
        for (;; shown %= chapters.size()) shown += co_await Show(chapters[shown]) ? 1 : chapters.size() - 1;
    }
    engine::Task<bool> Show(Chapter chapter) {  // true: on to the next one
        PlayerDataManager::Instance()->appViewState.selectedGameMode.Set(chapter.mode);
        const engine::Ref<MusicCustomizationView> view = Instantiate(*page, views->GetNode());
        view->InitializeChapter(chapter.book, chapter.info);
        auto left = std::make_shared<engine::TaskSource<bool>>();
        view->startButtonClicked.Add(*this, [left](auto&) { left->Set(true); });
        view->BackButtonClicked.Add(*this, [left] { left->Set(false); });
        co_await views->PushView(view);
        const bool goesOn = co_await left->GetTask();
        if (goesOn) co_await views->PopView();
        co_await engine::Until([this] { return !views->IsInTransition(); });
        co_return goesOn;
    }
};

}  // namespace Durazi

template struct engine::Registered<Durazi::ChapterPageSample>;
