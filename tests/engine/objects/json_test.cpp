#include "engine/objects/json.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {
enum class Reward { None = -1, Gems, Song };
struct Prize {
    Reward type = Reward::None;
    std::string id;
    void Fields(FieldList& f) { f("rt", type)("ri", id); }
    bool operator==(const Prize&) const = default;
};
struct Request {  // what all requests have
    std::string version = "2.0";
    void Fields(FieldList& f) { f("cav", version); }
};
struct Everything : Request {
    bool flag = true;
    int64_t when = 5'250'450'164'427'387'904;
    uint64_t large = 18'446'744'073'709'551'615u;
    uint8_t small = 7;
    float accuracy = 95.1f;
    double exact = 0.1;
    Prize prize;
    std::vector<Prize> list;
    std::optional<Prize> maybe;
    std::unique_ptr<Prize> own;
    std::map<std::string, int> byName;
    std::map<int, std::string> byNumber;
    std::map<Reward, int> byChoice;
    std::set<std::string> names;
    void Fields(FieldList& f) {
        Request::Fields(f);
        f("b", flag)("w", when)("l", large)("s", small)("a", accuracy)("e", exact)("p", prize)("ps", list);
        f("m", maybe)("o", own)("bn", byName)("bi", byNumber)("bc", byChoice)("n", names);
    }
};
struct Version {  // tells that it was read
    int number = 0, read = 0;
    void Fields(FieldList& f) { f("v", number); }
    void Loaded() {
        if (number < 0) throw std::runtime_error("a version can't be negative");
        ++read;
    }
};
struct Shape {
    virtual ~Shape() = default;
    virtual void Fields(FieldList&) = 0;
};
struct Circle : Shape {
    float radius = 2;
    void Fields(FieldList& f) override { FIELDS(f, radius); }
};
}  // namespace

TEST(Json, WritesMembersInTheirOrderAndReadsThemBack) {
    Everything record;
    EXPECT_EQ(ToJson(record),
              R"({"cav":"2.0","b":true,"w":5250450164427387904,"l":18446744073709551615,"s":7,"a":95.1,"e":0.1,)"
              R"("p":{"rt":-1,"ri":""},"ps":[],"m":null,"o":null,"bn":{},"bi":{},"bc":{},"n":[]})");
    record.list = {{Reward::Gems, "gems10"}, {Reward::Song, "ä \"quoted\" \\ \n\x01"}};
    record.maybe = Prize{Reward::Song, "x"};
    record.own = std::make_unique<Prize>();
    record.byName = {{"one", 1}, {"two", 2}};
    record.byNumber = {{-5, "minus"}, {12, "twelve"}};
    record.byChoice = {{Reward::Song, 3}};
    record.names = {"b", "a"};
    std::string json = ToJson(record);
    EXPECT_NE(json.find(R"("bi":{"-5":"minus","12":"twelve"},"bc":{"1":3},"n":["a","b"]})"), json.npos);
    for (auto style : {JsonStyle::Compact, JsonStyle::Indented}) {
        auto copy = FromJson<Everything>(ToJson(record, style));
        EXPECT_EQ(copy.list, record.list);
        EXPECT_EQ(ToJson(copy), json);
    }
}

TEST(Json, KeepsWhatTheTextDoesNotMention) {
    Everything record;
    record.list.resize(3);
    record.names = {"old"};
    record.byName = {{"old", 1}};
    record.maybe.emplace();
    ReadJson(record,
             R"({"b":false,"new":[1,{"x":2}],"p":{"ri":"y"},"ps":null,"m":null,"bn":{"new":2},"a":null,"s":12.0})");
    EXPECT_FALSE(record.flag);
    EXPECT_EQ(record.version, "2.0");
    EXPECT_EQ(record.prize, (Prize{Reward::None, "y"}));
    EXPECT_TRUE(record.list.empty());
    EXPECT_FALSE(record.maybe);
    EXPECT_EQ(record.names, std::set<std::string>{"old"});
    EXPECT_EQ(record.byName, (std::map<std::string, int>{{"new", 2}}));
    EXPECT_EQ(record.accuracy, 95.1f);
    EXPECT_EQ(record.small, 12);
}

TEST(Json, RefusesWhatDoesNotFit) {
    struct {
        std::string json, message;
    } cases[] = {
        {R"({"b":1})", "b: expected true or false, found '1'"},
        {R"({"b":"true"})", "b: expected true or false, found 'true'"},
        {R"({"s":256})", "256 is out of range"},
        {R"({"s":-1})", "-1 is out of range"},
        {R"({"s":"7"})", "s: expected a whole number, found '7'"},
        {R"({"s":1.5})", "s: expected a whole number, found '1.5'"},
        {R"({"w":99999999999999999999})", "99999999999999999999 is out of range"},
        {R"({"p":{"rt":"Gems"}})", "rt: expected the number of a choice, found 'Gems'"},
        {R"({"p":[0]})", "p: expected { rt: ... }"},
        {R"({"p":{"ri":5}})", "ri: expected a text, found '5'"},
        {R"({"ps":{}})", "ps: expected a list [ ... ]"},
        {R"({"bi":{"x":"y"}})", "expected a whole number, found 'x'"},
        {"[]", "expected { cav: ... }"},
        {R"({"b":true)", "parse error at line 1, column 10"},
        {R"({b:true})", "parse error at line 1, column 2"},
        {"", "parse error at line 1, column 1"},
        {"{\"x\":" + std::string(200, '[') + std::string(200, ']') + "}", "nested too deeply"},
    };
    for (auto& [json, message] : cases) {
        Everything record;
        try {
            ReadJson(record, json);
            ADD_FAILURE() << "accepted " << json;
        } catch (const ParseError& error) {
            EXPECT_EQ(std::string(error.what()).substr(0, message.size()), message) << json;
        }
    }
}

TEST(Json, TellsARecordThatItWasRead) {
    EXPECT_EQ(FromJson<std::vector<Version>>(R"([{"v":3}])")[0].read, 1);
    EXPECT_THROW(FromJson<std::vector<Version>>(R"([{"v":-3}])"), ParseError);
    EXPECT_EQ(FromJson<Version>(R"({"v":3})").read, 1);
}

TEST(Json, WritesPlainValuesAndDerivedRecords) {
    EXPECT_EQ(ToJson(std::map<std::string, std::string>{{"a", "b"}}), R"({"a":"b"})");
    EXPECT_EQ(FromJson<std::vector<std::string>>("null").size(), 0u);
    Circle circle;
    Shape& shape = circle;
    EXPECT_EQ(ToJson(shape, JsonStyle::Indented), "{\n    \"radius\": 2\n}");
    ReadJson(shape, R"({"radius":3})");
    EXPECT_EQ(circle.radius, 3);
}
