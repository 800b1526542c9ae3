/*
 * Fills the record of developer switches from assignments in text form, and keeps a short log in
 * memory. An assignment is wrapped as an object with a single member and handed to the engine's
 * field reader, so the list in Fields decides which names exist and how their values are read. The
 * launch option and direct calls of Set take this same path.
 */
#include "game/core/debug_settings.h"

#include <deque>

#include "engine/objects/reader.h"
#include "engine/program/launch.h"

template <>
const engine::EnumTable& engine::EnumTableOf<Durazi::DSPBufferSize>() {
    // The enumerators are sizes and not 0, 1, 2, so each name is paired with its number here.
    static const EnumTable table = {{128, "VerySmall"}, {256, "Small"},      {512, "Medium"},
                                    {1024, "Large"},    {2048, "VeryLarge"}, {4096, "Ultra"}};
    return table;
}

namespace Durazi {

void DebugSettings::Fields(engine::FieldList& f) {
    FIELDS(f, showPerformanceData, showGameplayTime, useDebugSongList, listeningMode, justPoseMode,
           gameplayHideComboText, autoHitNotes, autoFlipVInCameraInput, autoFlipHInCameraInput, turnOnSceneExplosion,
           disablePrePlayCustomization, useLocalApiServer, forceDisplayCameraInputInSettings, usePlayFabBackend,
           backendEnvironment, fakePlayFabOutage, slashArrowStyleNumber, useFastChromaticAberration, poseModTypeNumber,
           beatmapModTypeNumber, largeSlashMultiplier, lifeBarRecoverySpeed, lifeBarDamageSpeed, enableLifeSystem,
           enableGoalUI, useCircleLaneStyleInCatch, unblocked, showDownloadDialog, accountRecoveryCode,
           skipStarFlyingScreen, skipExpPageInSummary, useOverrideDateTime, overrideDateTime, use234For2P,
           autoStartAtWelcomeScreen, dspBufferSize);
}

namespace {
// Turns what the reader reports into exceptions, so that Set ends at the first mistake and its
// caller gets the message.
struct SwitchReader final : engine::Reader {
    void Report(int, const std::string& message) override { throw std::invalid_argument(message); }
    void ReportUnknown(const engine::Value& member, std::string_view, const std::string& hint) override {
        Report(0, "there is no switch '" + member.key + "'" + hint);
    }
    void ReadObject(void*, const engine::Kind&, const engine::Value&) override {}  // no switch is an object
};
}  // namespace

// The assignment is tried on a temporary record: a wrong one throws, a right one leaves nothing
// behind. AtStart applies it to the shared record.
static engine::LaunchOption option("--switch", "NAME=VALUE", "sets a developer switch; may be given several times",
                                   [](const std::string& assignment) { DebugSettings().Set(assignment); });

DebugSettings& DebugSettings::AtStart() {
    // Built at the first call and shared from then on, so a change through the returned reference
    // is seen by all later callers. If a switch is given twice, the later value in the list wins.
    static DebugSettings settings = [] {
        DebugSettings all;
        for (auto& assignment : option.Values()) all.Set(assignment);
        return all;
    }();
    return settings;
}

bool DebugSettings::IsSetAtStart(std::string_view name) {
    // Without '=', find returns npos and substr keeps the whole word. Both "autoHitNotes" and
    // "autoHitNotes=false" therefore count as set: it is the mention that matters, not the value.
    return std::ranges::any_of(option.Values(), [&](auto& word) { return word.substr(0, word.find('=')) == name; });
}

void DebugSettings::Set(std::string_view assignment) {
    size_t equals = assignment.find('=');
    engine::Value value, record;
    value.form = engine::Value::Word;
    value.key = assignment.substr(0, equals);
    // Only the first '=' divides, so a value may contain others. A bare "autoHitNotes" becomes
    // "true", which suits only switches that are on or off.
    value.text = equals == assignment.npos ? "true" : assignment.substr(equals + 1);
    record.form = engine::Value::Object;
    record.items.push_back(value);
    SwitchReader().ReadFields(this, engine::FieldsOf<DebugSettings>(), record, "");
}

static std::deque<std::string> debugLines;
constexpr size_t maxDebugLines = 30;

std::string DebugSettings::DebugConsole() {
    std::string text;
    for (auto line = debugLines.rbegin(); line != debugLines.rend(); ++line) text += (text.empty() ? "" : "\n") + *line;
    return text;
}
void DebugSettings::LogDebugLine(std::string line) {
    // Makes room before adding, so the count stays within the limit. The oldest line is at the
    // front, which is why DebugConsole walks backwards.
    if (debugLines.size() >= maxDebugLines) debugLines.pop_front();
    debugLines.push_back(std::move(line));
}

}  // namespace Durazi
