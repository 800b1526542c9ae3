#include "game/hosted/social_login.h"

#include <gtest/gtest.h>

using namespace Durazi;

TEST(SocialLogin, AppleIdsBecome512LettersDigitsAndUnderscores) {
    struct Case {
        std::string id, begin;
        char rest;
    };
    for (auto& [id, begin, rest] : std::vector<Case>{
             {"", "", 'a'}, {"000123.ab", "000123Uab", 'a'}, {"_", "G", 'a'}, {std::string(513, 'b'), "f", 'b'}})
        EXPECT_EQ(AppleUserIdUtil::ToAppleUserId(id), begin + std::string(512 - begin.size(), rest)) << id;
}
