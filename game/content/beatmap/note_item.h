// The kinds of notes, and one playable note of a prepared chart.
#pragma once
#include <memory>

#include "game/content/beatmap/note_direction.h"

namespace Durazi {

// Crazy notes are the frantic ones: shake until they are over.
enum class NoteItemType {
    Undefined,
    Arrow,
    Door,
    Avoid,
    Hold,
    Crazy,
    Ring,
    Bullet,
    SingleCatch,
    DoubleCatch,
    SlideCatch,
    Wheel
};

enum class PairNoteType { None, PairNoteFirst, PairNoteSecond };

// Times are seconds of music time, the chart's offset included.
struct NoteItem {
    int id = 0;
    float startTimestamp = 0;
    float endTimestamp = 0;  // of a note without duration: the chart's offset alone, so read EndTimestamp()
    int targetLane = 0;
    int accuracyWeight = 0;  // 10, or 1 for the followers in a sequence
    NoteItemType noteType = NoteItemType::Undefined;
    PairNoteType pairNoteType = PairNoteType::None;
    SlashConfigPtr slashConfig = std::make_shared<NoteSlashConfig>();
    bool isFlippedArrow = false, isAirArrow = false;

    // Its place in a run of notes that belong together; all 0 for a note on its own.
    int sequenceIndex = 0;
    float sequenceOffsetTime = 0;
    int sequenceLength = 0;
    float sequenceDuration = 0;

    bool isPostSlashRingNote = false;  // a ring that follows an arrow, and is drawn in its direction
    SlashConfigPtr postSlashRingMotherNoteSlashConfig;
    bool isInLastBatch = false;  // the song ends when the notes of its last second are judged
    int lastBatchCount = 0;

    bool IsInSequence() const { return sequenceLength > 0; }
    bool IsSequenceFollower() const { return sequenceLength >= 1 && sequenceIndex > 0; }
    float Duration() const { return endTimestamp > startTimestamp ? endTimestamp - startTimestamp : 0; }
    float EndTimestamp() const { return std::max(startTimestamp, endTimestamp); }
    const NoteDirectionConfig& RenderingDirectionConfig() const {
        return isPostSlashRingNote ? *postSlashRingMotherNoteSlashConfig : *slashConfig;
    }
    NoteHitDirection HitDirection() const { return slashConfig->type; }
};
using NoteItemPtr = std::shared_ptr<NoteItem>;  // shared by the prepared chart, the spawners and the notes

}  // namespace Durazi
