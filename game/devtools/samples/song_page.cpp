/*
 * Steps through a catalogue's songs and charts by keys, plays the music and clicks as notes go by.
 * Open prepares the notes at once and leaves the clip to Play, which loads it in its own time.
 * Each update reads the keys, then moves next_ to the music's position; the click and the written
 * notes both follow from next_, so a seek needs no upkeep of its own.
 */
#include "game/devtools/samples/song_page.h"

#include "engine/input/input.h"
#include "game/content/beatmap/parsed_beatmap.h"

template struct engine::Registered<Durazi::SongPage>;

namespace Durazi {

using engine::Key;

void SongPage::Fields(engine::FieldList& f) {
    FIELDS(f, title, time, notes, music, clicks, catalogue, click);
}

// Adding the count before the modulo lets a step below zero wrap: with 5 songs, -1 becomes 4 and 5
// becomes 0. Needs at least one song, and one chart in it.
void SongPage::Open(int song, int chart) {
    auto& songs = catalogue->musicMenuData.allMusicInfos;
    song_ = (song + int(songs.size())) % int(songs.size());
    auto& info = *songs[size_t(song_)];
    const int charts = int(info.beatmapInfos.size());
    chart_ = (chart + charts) % charts;
    const BeatmapInfo& beatmapInfo = *info.beatmapInfos[size_t(chart_)];

    BeatmapPreparer preparer;
    preparer.SetConfig({.gameModeType = beatmapInfo.gameModeType});
    beatmap_ = beatmapInfo.baseBeatmap ? preparer.LoadBeatmap(beatmapInfo) : PreparedBeatmap();
    // An index left from a longer chart would reach past the end of the new list in OnUpdate.
    next_ = 0;
    title->text = engine::Format("{0}  <color=#B4B7E0>{1}, {2} notes", info.defaultMusicName.localizedString,
                                 beatmapInfo.id, beatmap_.noteList.size());
    Play().Forget();
}

engine::Task<> SongPage::Play() {
    // Each call takes its own number before it loads. If call 1 is still loading when call 2
    // begins, 1 no longer equals opened_, and the late clip is dropped.
    const uint32_t opened = ++opened_;
    auto info = catalogue->musicMenuData.allMusicInfos[size_t(song_)];
    music->Stop();
    engine::Asset<engine::Clip> clip =
        co_await engine::LoadClip(engine::Content().PathOf(info->musicAudioClipAddress.name));
    if (opened != opened_) co_return;  // another song was chosen meanwhile
    music->clip = clip;
    music->Play();
}

void SongPage::OnUpdate() {
    ReadKeys();
    const double now = music->Position();
    auto& list = beatmap_.noteList;
    while (next_ > 0 && list[next_ - 1]->startTimestamp > now) --next_;  // after a jump back
    // The last note passed in this update decides, so notes that fall together make one click.
    // After a jump to 20.0, a last note at 19.95 clicks and one at 12 stays silent. The list has
    // to be sorted by start.
    bool sounds = false;
    for (; next_ < list.size() && list[next_]->startTimestamp <= now; ++next_)
        sounds = now - list[next_]->startTimestamp < 0.1;
    if (sounds && music->IsPlaying()) clicks->PlayOnce(click);
    time->text = engine::Format("{0}:{1}{2}", int(now) / 60, int(now) % 60 < 10 ? "0" : "", int(now) % 60);
    ShowNotes(now);
}

void SongPage::ReadKeys() {
    auto& input = engine::Inputs();
    if (input.WentDown(Key::Down)) Open(song_ + 1, 0);
    if (input.WentDown(Key::Up)) Open(song_ - 1, 0);
    if (input.WentDown(Key::Right)) Open(song_, chart_ + 1);
    if (input.WentDown(Key::Left)) Open(song_, chart_ - 1);
    if (input.WentDown(Key::PageDown)) music->Seek(std::min(music->Position() + 10, music->Length()));
    if (input.WentDown(Key::PageUp)) music->Seek(std::max(music->Position() - 10, 0.0));
    if (input.WentDown(Key::Space)) music->IsPlaying() ? music->Pause() : music->Resume();
}

void SongPage::ShowNotes(double now) {
    constexpr size_t before = 4, after = 9;
    std::string text;
    // The test keeps the unsigned subtraction from wrapping near the start: next_ 2 begins at 0,
    // next_ 10 shows notes 6 to 18.
    for (size_t i = next_ > before ? next_ - before : 0; i < std::min(next_ + after, beatmap_.noteList.size()); ++i) {
        auto& note = *beatmap_.noteList[i];
        // The extra 0.15 seconds keep very short notes lit long enough to be seen.
        const bool isNow = note.startTimestamp <= now && now < note.EndTimestamp() + 0.15;
        const char* color = isNow ? "#FFD95A" : i < next_ ? "#6A6D9A" : "#F4F5FF";
        text +=
            engine::Format("<color={0}>{1}  {2} on lane {3}{4}\n", color, std::round(note.startTimestamp * 100) / 100,
                           engine::EnumName(note.noteType), note.targetLane,
                           note.Duration() > 0 ? engine::Format(", {0} s", std::round(note.Duration() * 10) / 10) : "");
    }
    notes->text = text;
}

}  // namespace Durazi
