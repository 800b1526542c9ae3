// A person as the text in assets/characters describes them.
#pragma once
#include <array>
#include <filesystem>
#include <optional>

#include "engine/objects/geometry.h"

namespace characters {

using engine::vec2, engine::vec3, engine::vec4;

enum class Bone { Pelvis, Spine, Chest, Neck, Head, Tail, UpperArm, Forearm, Hand, Thigh, Shin, Foot };
constexpr int firstLimb = int(Bone::UpperArm), limbBones = 6, boneCount = firstLimb + 2 * limbBones;

enum class Ends { Round, FlatEnd, Flat };  // flat ones are hems

// A rounded cone. Places are on a bone: x in inches outwards, y as a share of the bone's length, z in inches forwards
// (on a foot: upwards).
struct Piece {
    Bone bone = Bone::Chest;
    vec3 from{0}, to{0, 1, 0};
    vec2 radius{1};     // inches, at both ends
    vec3 stretch{1};    // makes it wider, higher or deeper around its middle
    float join = 1.5f;  // inches over which it melts into the pieces before it
    Ends ends = Ends::Round;
    bool pair = false;   // on the trunk: once on each side; limbs always have two
    bool carve = false;  // takes away instead
    void Fields(engine::FieldList& f) { FIELDS(f, bone, from, to, radius, stretch, join, ends, pair, carve); }
};

struct Surface {  // a garment, or a part of the body
    std::string name, material = "characters/cloth";
    std::string color = "#FFFFFF";
    std::string on;         // the surface on whose cloth this one is printed: its pieces say where
    bool isHidden = false;  // until an outfit shows it
    float cell = 0.7f;      // inches between its corners
    std::vector<Piece> pieces;
    void Fields(engine::FieldList& f) { FIELDS(f, name, material, color, on, isHidden, cell, pieces); }
};

struct Person {
    float legs = 36.5f, trunk = 21, arms = 21, shoulders = 6.8f, hips = 3.2f;  // inches; the last two from the middle
    float headSize = 1.1f, handSize = 1.12f, footSize = 1.12f;                 // of what hangs there, too
    vec3 hatPlace{0};  // above the head, for those with much hair
    float hatSize = 1;
    std::vector<std::string> with;  // other texts, whose surfaces they have too
    std::optional<Bone> hangsOn;    // for what is no person: moves as a whole, and that bone is where its node stands
    std::vector<Surface> surfaces;
    void Fields(engine::FieldList& f) {
        FIELDS(f, legs, trunk, arms, shoulders, hips, headSize, handSize, footSize, hatPlace, hatSize, with, hangsOn,
               surfaces);
    }
    float SizeOf(Bone bone) const {
        return bone == Bone::Head || bone == Bone::Tail ? headSize
               : bone == Bone::Hand                     ? handSize
               : bone == Bone::Foot                     ? footSize
                                                        : 1;
    }
};

// Of the text NAME.txt. Throws std::runtime_error with file, line and what is wrong there.
Person ReadPerson(const std::filesystem::path& folder, const std::string& name);

struct Segment {  // a bone at rest
    std::string name;
    vec3 start, along;
    float length;
    int parent;  // -1: none
};
using Skeleton = std::array<Segment, boneCount>;  // the left limbs before the right ones
Skeleton BonesOf(const Person& person);

}  // namespace characters
