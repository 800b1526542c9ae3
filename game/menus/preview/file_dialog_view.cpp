#include "game/menus/preview/file_dialog_view.h"

#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/core/plain_text.h"
#include "game/core/sfx_manager.h"
#include "game/ui/widgets/face.h"

template struct engine::Registered<Durazi::FileRow>;
template struct engine::Registered<Durazi::FileList>;
template struct engine::Registered<Durazi::FileListKeyResponder>;
template struct engine::Registered<Durazi::FileDialogView>;

namespace Durazi {

// ---- the list

void FileRow::Fields(engine::FieldList& f) {
    FIELDS(f, face, chosen, folderIcon, chartIcon);
}
void FileRow::Initialize() {
    GetNode().Get<engine::Button>()->clicked.Add(*this, [this] { GetContext().pressed.Raise(Index()); });
}
void FileRow::UpdateContent(const FileEntry& entry) {
    face->icon = entry.isFolder ? folderIcon : chartIcon;
    face->textLabel->text = entry.name;
    chosen->SetActive(Index() == GetContext().chosen);
    auto& look = *GetNode().Get<Halix::KeyboardNavigation::KeyResponder>();
    const bool isFocused = Index() == GetContext().focused;
    if (!look.Activated())
        look.Activate(nullptr, isFocused);
    else if (isFocused != look.Focused())
        isFocused ? void(look.GainFocus({})) : look.LoseFocus();
}

void FileListKeyResponder::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, files);
}
void FileListKeyResponder::GoTo(int row) {
    row_ = row;
    OnFocusChanged();
    files->ScrollTo(files->PositionOf(row_), .25f).Forget();
}
Halix::KeyboardNavigation::NavigationResult FileListKeyResponder::HandleNavigation(
    Halix::KeyboardNavigation::NavigationKey key) {
    const auto [axis, step] = Halix::KeyboardNavigation::DirectionOf(key);
    const int next = row_ + step;
    if (axis != Halix::KeyboardNavigation::Axis::Vertical || next < 0 || next >= files->Count()) return key;
    GoTo(next);
    return GetNode();
}
void FileListKeyResponder::OnFocusChanged() {
    files->context.focused = Focused() && EnableHighlighting() ? row_ : -1;
    files->Refresh();
}

// ---- the dialog

void FileDialogView::Fields(engine::FieldList& f) {
    DialogView::Fields(f);
    FIELDS(f, files, fileKeys);
}
void FileDialogView::OnCreate() {
    DialogView::OnCreate();
    files->context.pressed.Add(*this, [this](int row) { Press(row); });
}

// The way up, then folders, then charts, each by their names. Whatever begins with a dot is hidden. Throws when the
// folder can't be read.
static std::vector<FileEntry> ReadFolder(const std::filesystem::path& folder) {
    std::vector<FileEntry> entries;
    for (auto& found : std::filesystem::directory_iterator(folder)) {
        std::error_code ignored;  // of a link that leads nowhere
        FileEntry entry{found.path().filename(), found.path(), found.is_directory(ignored)};
        const bool isChart = StringUtils::ToLower(entry.path.extension()) == ".osu" && found.is_regular_file(ignored);
        if (!entry.name.starts_with('.') && (entry.isFolder || isChart)) entries.push_back(std::move(entry));
    }
    std::ranges::sort(entries, {}, [](const FileEntry& entry) {
        return std::tuple(!entry.isFolder, StringUtils::ToLower(entry.name), entry.name);
    });
    return entries;
}

void FileDialogView::ShowFolder(const std::filesystem::path& wanted) {
    std::error_code ignored;
    std::filesystem::path folder = std::filesystem::absolute(wanted, ignored).lexically_normal();
    while (!std::filesystem::is_directory(folder, ignored) && folder.has_relative_path()) folder = folder.parent_path();
    std::vector<FileEntry> entries;
    UpdateDescription(folder);
    try {
        entries = ReadFolder(folder);
    } catch (const std::filesystem::filesystem_error& error) {
        UpdateDescription(folder.string() + ": " + error.code().message());
    }
    if (folder.has_relative_path()) entries.insert(entries.begin(), {"..", folder.parent_path(), true});
    files->UpdateContents(std::move(entries));
    Choose(-1);
    fileKeys->GoTo(0);
}

void FileDialogView::Choose(int row) {
    chosenFile_ = row < 0 ? std::filesystem::path() : files->Items()[size_t(row)].path;
    files->context.chosen = row;
    files->Refresh();
    proceedButton->interactable = row >= 0;
}
void FileDialogView::Press(int row) {
    if (row < 0 || row >= files->Count()) return;
    const FileEntry entry = files->Items()[size_t(row)];
    if (entry.path == chosenFile_) return HandleProceedButtonClicked();
    SfxManager::Instance()->PlayGeneralClickWeak();
    if (entry.isFolder) return ShowFolder(entry.path);
    fileKeys->GoTo(row);
    Choose(row);
}
void FileDialogView::HandleProceedButtonClicked() {
    if (!chosenFile_.empty()) DialogView::HandleProceedButtonClicked();
}

}  // namespace Durazi
