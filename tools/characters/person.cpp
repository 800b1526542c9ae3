#include "person.h"

#include <fstream>
#include <glm/geometric.hpp>
#include <sstream>

#include "engine/objects/reader.h"

namespace characters {
namespace {

class TextReader final : public engine::Reader {
public:
    explicit TextReader(const std::filesystem::path& file) : file_(file) {}
    void Report(int line, const std::string& message) override {
        throw std::runtime_error(file_.string() + ":" + std::to_string(line) + ": " + message);
    }
    void ReportUnknown(const engine::Value& member, std::string_view className, const std::string& hint) override {
        Report(member.line, std::string(className) + " has no '" + member.key + "'" + hint);
    }
    void ReadObject(void*, const engine::Kind&, const engine::Value&) override {}

private:
    const std::filesystem::path& file_;
};

}  // namespace

Person ReadPerson(const std::filesystem::path& folder, const std::string& name) {
    const std::filesystem::path file = folder / (name + ".txt");
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("there is no file " + file.string());
    std::ostringstream text;
    text << in.rdbuf();
    Person person;
    TextReader reader(file);
    try {
        reader.Read(&person, engine::kind<Person>, engine::ParseData(text.str()));
    } catch (const engine::ParseError& error) {
        reader.Report(error.line, error.what());
    }
    for (auto& other : person.with) {
        auto surfaces = ReadPerson(folder, other).surfaces;
        std::ranges::move(surfaces, std::back_inserter(person.surfaces));
    }
    return person;
}

Skeleton BonesOf(const Person& person) {
    static const char* const names[] = {"pelvis",   "spine",   "chest", "neck",  "head", "tail",
                                        "UpperArm", "Forearm", "Hand",  "Thigh", "Shin", "Foot"};
    Skeleton bones;
    const auto set = [&](int bone, vec3 start, vec3 along, float length, int parent) {
        const int kind = bone < firstLimb ? bone : firstLimb + (bone - firstLimb) % limbBones;
        const char* side = bone < firstLimb ? "" : bone < firstLimb + limbBones ? "left" : "right";
        bones[size_t(bone)] = {std::string(side) + names[kind], start, glm::normalize(along), length, parent};
        return start + glm::normalize(along) * length;
    };
    const vec3 up(0, 1, 0);
    vec3 top(0, person.legs, 0);
    const float shares[] = {0.24f, 0.33f, 0.43f};
    for (int bone = 0; bone < 3; ++bone) top = set(bone, top, up, person.trunk * shares[bone], bone - 1);
    const vec3 neck = set(int(Bone::Neck), top + vec3(0, 0, -0.5f), {0, 1, 0.15f}, 2.5f, int(Bone::Chest));
    set(int(Bone::Head), neck, up, 8.8f * person.headSize, int(Bone::Neck));
    set(int(Bone::Tail), neck + vec3(0, 7.4f, -4.6f) * person.headSize, {0, -1, -0.15f}, 13 * person.headSize,
        int(Bone::Head));  // of hair
    for (float side : {-1.f, 1.f}) {
        const int arm = firstLimb + (side > 0 ? limbBones : 0), leg = arm + 3;
        vec3 joint = top + vec3(side * person.shoulders, -2.3f, -0.4f);
        joint = set(arm, joint, {side * 0.62f, -0.78f, 0}, person.arms * 0.53f, int(Bone::Chest));
        joint = set(arm + 1, joint, {side * 0.6f, -0.8f, 0.1f}, person.arms * 0.47f, arm);
        set(arm + 2, joint, {side * 0.58f, -0.81f, 0.08f}, 7.6f * person.handSize, arm + 1);
        joint = {side * person.hips, person.legs - 1, 0};
        const float half = (person.legs - 4) / 2;  // the heel is 3 inches above the ground
        joint = set(leg, joint, {side * 0.06f, -1, 0.02f}, half, int(Bone::Pelvis));
        joint = set(leg + 1, joint, {side * 0.03f, -1, -0.05f}, half, leg);
        set(leg + 2, joint, {side * 0.16f, -0.26f, 1}, 7 * person.footSize, leg + 1);
    }
    return bones;
}

}  // namespace characters
