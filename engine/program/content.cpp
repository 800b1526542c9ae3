#include "engine/program/content.h"

#include "engine/base/folder_watch.h"
#include "engine/base/log.h"
#include "engine/graphics/texture.h"
#include "engine/sound/clip.h"

namespace engine {

std::filesystem::path AssetFolder() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    for (auto folder = program.parent_path(); folder != folder.parent_path(); folder = folder.parent_path())
        if (std::filesystem::is_directory(folder / "assets")) return folder / "assets";
    throw std::runtime_error("there is no folder 'assets' at or above " + program.parent_path().string());
}

void AddContent(Library& library) {
    AddPictureLoader(library);
    AddSoundLoader(library);
    library.AddFolder(AssetFolder().parent_path() / "build/content");
}

void LogProblems(Library& library) {
    for (auto& [file, line, message] : std::exchange(library.problems, {}))
        LogError("{0}:{1}: {2}", file, line, message);
}

static Task<> Watch(const Owner&, Library* library, World* world) {
    FolderWatch folders(library->Folders());
    for (bool sawChange = false;;) {
        co_await UnscaledSeconds(0.25);
        if (folders.SawChange())
            sawChange = true;  // whoever writes several files may be in the middle of the next one
        else if (const int changed =
                     std::exchange(sawChange, false) ? library->ReloadChanged(*world) + RenewClips() : 0)
            LogInfo("{0}", changed == 1 ? "A changed file was read" : Format("{0} changed files were read", changed));
        LogProblems(*library);
    }
}
void WatchForChanges(const Owner& owner, Library& library, World& world) {
    Watch(owner, &library, &world).Forget();
}

}  // namespace engine
