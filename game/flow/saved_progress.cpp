#include "game/flow/saved_progress.h"

#include "engine/async/service.h"
#include "engine/base/storage.h"
#include "game/core/localization.h"

namespace Durazi {

struct ToldOfProgress {
    bool isDamageTold = false, isFailureTold = false;
};

static std::string Say(const char* key) {
    return TableNameMethods::GetLocalizedString(key);
}
static bool HasRoom() {
    constexpr uintmax_t forASave = 1'000'000;  // bytes
    std::error_code error;
    const auto space = std::filesystem::space(engine::DataFolder(), error);
    return error || space.capacity == 0 || space.available >= forASave;
}

std::optional<DialogContent> SavedProgress::News() {
    auto& told = engine::Service<ToldOfProgress>();
    for (auto& file : engine::DamagedFiles())
        if (file.filename().string().starts_with("player_data") && !std::exchange(told.isDamageTold, true))
            return DialogContent{
                .title = Say("damaged_progress_dialog_title"),
                .description = TableNameMethods::GetLocalizedString("damaged_progress_dialog_text", file.string())};
    const bool isFine = engine::IsDataKept() && HasRoom(), wasTold = told.isFailureTold;
    told.isFailureTold = !isFine;
    return isFine || wasTold ? std::nullopt : std::optional(WhyNothingIsSaved());
}

DialogContent SavedProgress::WhyNothingIsSaved() {
    if (!HasRoom()) return {.title = Say("disk_full_dialog_title"), .description = Say("disk_full_dialog_text")};
    return {
        .title = Say("nothing_kept_dialog_title"),
        .description = TableNameMethods::GetLocalizedString("nothing_kept_dialog_text", engine::DataFolder().string())};
}

}  // namespace Durazi
