// The verdict on a note, and who is told.
#pragma once
#include "game/content/beatmap/note_item.h"

namespace Durazi {

enum class NoteGrade { None, Good, Perfect };  // None is a miss

struct NoteEvent {
    NoteItemPtr item;
    NoteGrade grade;
};
struct HoldNoteEvent : NoteEvent {
    float hitPercent;  // time held, as a part of the note's duration
};
struct CrazyNoteEvent : NoteEvent {};

// Who counts the verdicts of one player.
class NoteEventReceiver {
public:
    virtual ~NoteEventReceiver() = default;
    virtual void ReceiveNoteEvent(const NoteEvent& noteEvent) = 0;
    virtual void ReceiveShownNote(const NoteEvent& noteEvent) = 0;  // a teacher has hit it, not the player
    virtual void ReceiveSkippedNote(const NoteItem& noteItem) = 0;  // once: this note will never be judged
};

}  // namespace Durazi
