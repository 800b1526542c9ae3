/*
 * Checks the launch options: their help text, how they are read from the command line and what is
 * said about wrong input. A LaunchOption is known to ReadLaunchOptions and LaunchHelp once it is
 * constructed, without being passed to them. Reading returns an error message, or an empty string
 * when all went well.
 */
#include "engine/program/launch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <regex>

#include "engine/program/content.h"

using namespace engine;
using testing::HasSubstr;

// "./play --help" reads the options from the sources, so as not to keep anybody waiting for a build.
TEST(LaunchOptions, ArePrintedAlikeWithoutABuild) {
    // The two texts may pad their columns differently, so runs of spaces count as one.
    auto oneSpace = [](const std::string& text) { return std::regex_replace(text, std::regex(" +"), " "); };
    const std::string command = "'" + (AssetFolder().parent_path() / "play").string() + "' --help";
    // The deleter closes the pipe and waits for the script to end.
    std::unique_ptr<FILE, int (*)(FILE*)> play(popen(command.c_str(), "r"), pclose);
    std::string printed;
    for (int c; (c = std::fgetc(play.get())) != EOF;) printed += char(c);
    std::istringstream lines(LaunchHelp());
    for (std::string line; std::getline(lines, line);) EXPECT_THAT(oneSpace(printed), HasSubstr(oneSpace(line) + "\n"));
}

TEST(LaunchOptions, AreReadByName) {
    LaunchOption quiet("--test-quiet", nullptr, "makes no sound"), speed("--test-speed", "X", "plays X times as fast"),
        values("--test-value", "NAME=VALUE", "sets a value"),
        picky("--test-picky", "NAME", "takes no name",
              [](const std::string& name) { throw std::invalid_argument("not '" + name + "'"); }),
        positive("--test-positive", "N", "is above 0", CheckAboveZero);
    auto read = [](std::vector<const char*> words) {
        // The first word stands for the program's name, as in main.
        words.insert(words.begin(), "calyra");
        return ReadLaunchOptions(int(words.size()), words.data());
    };
    EXPECT_EQ(read({"--test-speed", "2.5", "--test-value", "a=1", "--test-value", "b=2"}), "");
    EXPECT_FALSE(quiet);
    EXPECT_EQ(speed.Number(), 2.5);
    EXPECT_THAT(values.Values(), testing::ElementsAre("a=1", "b=2"));

    EXPECT_EQ(read({"--test-quite"}), "there is no option --test-quite (did you mean --test-quiet?)");
    EXPECT_EQ(read({"--test-speed"}), "--test-speed needs X");
    EXPECT_EQ(read({"--test-picky", "Ann"}), "--test-picky: not 'Ann'");
    // Without a check of its own, an option accepts any word while reading; Number throws only
    // when the value is asked for.
    for (const char* wrong : {"fast", "nan", "-inf", ""}) {
        EXPECT_EQ(read({"--test-speed", wrong}), "");
        EXPECT_THROW(speed.Number(), std::runtime_error) << wrong;
    }
    EXPECT_EQ(read({"--test-positive", "0.5"}), "");
    // Here CheckAboveZero refuses the word during reading already, and the message names the
    // option.
    for (const std::string wrong : {"0", "-1", "nan", "5 s"})
        EXPECT_EQ(read({"--test-positive", wrong.c_str()}),
                  "--test-positive: it needs a number above 0, not '" + wrong + "'");
    EXPECT_THAT(LaunchHelp(), HasSubstr("--test-speed X            plays X times as fast\n"));
}
