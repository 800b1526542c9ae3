// A page that chooses a chart file. It needs no services of the desktop and works in full screen.
#pragma once
#include <filesystem>

#include "engine/ui/list_view.h"
#include "game/shell/dialog_view.h"
#include "game/ui/navigation/key_responder.h"

namespace Durazi {

class Face;

struct FileEntry {
    std::string name;
    std::filesystem::path path;
    bool isFolder = false;
};

// What the rows of a list share. Rows are counted from 0; -1: none.
struct FileListState {
    int focused = -1, chosen = -1;
    engine::Event<int> pressed;
};

class FileRow final : public engine::ListCell<FileEntry, FileListState> {
public:
    engine::Ref<Face> face;
    engine::Ref<engine::Node> chosen;
    engine::Asset<engine::Texture> folderIcon, chartIcon;
    void Fields(engine::FieldList&) override;
    void Initialize() override;
    void UpdateContent(const FileEntry& entry) override;
};

class FileList final : public engine::ListView<FileEntry, FileListState> {};

// Walks through the rows; only those in sight exist.
class FileListKeyResponder final : public Halix::KeyboardNavigation::KeyResponder {
public:
    engine::Ref<FileList> files;
    void Fields(engine::FieldList&) override;

    void GoTo(int row);
    Halix::KeyboardNavigation::NavigationResult HandleNavigation(Halix::KeyboardNavigation::NavigationKey key) override;
    void HandleEnter() override { files->context.pressed.Raise(row_); }
    void HandleBack() override {}

private:
    void OnFocusChanged() override;
    int row_ = 0;
};

// Enter opens a folder or chooses a chart; once more, and the dialog ends with it.
class FileDialogView final : public DialogView {
public:
    engine::Ref<FileList> files;
    engine::Ref<FileListKeyResponder> fileKeys;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void ShowFolder(const std::filesystem::path& folder);  // or, when there is none, the nearest one above
    const std::filesystem::path& ChosenFile() const { return chosenFile_; }
    Responder* KeyResponder() override { return &*keyResponder; }

private:
    void HandleProceedButtonClicked() override;
    void Press(int row);
    void Choose(int row);  // -1: none

    std::filesystem::path chosenFile_;
};

}  // namespace Durazi
