/*
 * Checks the guidance for setting up a phone at the right angle. The fixture forces an angle on
 * the controller, runs the frame loop and keeps the newest state the controller publishes;
 * instruction, range and smoothed verdict are read from that state.
 */
#include "game/tracking/framing/phone_tilt.h"

#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "game/core/edition.h"

using namespace Lumora;
using enum GyroSetupInstructionType;

namespace {

struct PhoneTilt : testing::Test {
    engine::FrameLoop loop;
    engine::World world{loop};
    GyroSetupController& controller = world.Root().AddChild("tilt").Add<GyroSetupController>();
    GyroSetupState state;

    PhoneTilt() {
        controller.StateUpdated.Add(controller, [this](const GyroSetupState& newest) { state = newest; });
    }
    void Hold(float angle, double seconds = 0.02) {
        controller.useOverwriteAngle = true;
        controller.overwriteAngle = angle;
        // The small margin keeps rounding from adding a step: 0.02 seconds are exactly one frame.
        for (double passed = 0; passed < seconds - 1e-6; passed += 0.02) loop.Run(0.02);
    }
};

}  // namespace

TEST_F(PhoneTilt, TellsWhereToTilt) {
    loop.Run(0.02);
    EXPECT_NEAR(state.yAngle, 14.5, 1e-3);  // no sensor
    EXPECT_EQ(state.ComputeGyroSetupInstructionType(), GoodAngle);

    const struct {
        float angle;
        GyroSetupInstructionType instruction;
    } cases[] = {{20, TiltDown}, {18.1f, TiltDown}, {15, GoodAngle}, {8, TiltUp}, {-15, TiltUp}, {-30, TiltUp}};
    for (auto& [angle, instruction] : cases) {
        Hold(angle);
        // The angle is reported without its sign, yet the sign still counts for the instruction:
        // 15 is good while -15 asks to tilt up.
        EXPECT_NEAR(state.yAngle, std::abs(angle), 1e-3);
        EXPECT_EQ(state.ComputeGyroSetupInstructionType(), instruction) << angle;
    }
    controller.SetYAngleRange(25, 35);
    Hold(30);
    EXPECT_EQ(state.maxYAngle, 35);
    EXPECT_TRUE(state.isGoodTilt);
    state.RotatePhoneToMatchWorldPhone(controller.GetNode());
    EXPECT_NEAR(controller.GetNode().rotation.x, 30, 1e-3);  // its upper end leans back
}

TEST_F(PhoneTilt, SmoothsItsDecision) {
    // The verdict flips somewhere between 0.4 and 0.7 seconds of holding, in both directions.
    Hold(15, 0.4);
    EXPECT_FALSE(state.isGoodTiltSmoothed);  // too early to say
    Hold(15, 0.3);
    EXPECT_TRUE(state.isGoodTiltSmoothed);
    Hold(40, 0.3);
    EXPECT_TRUE(state.isGoodTiltSmoothed);
    Hold(40, 0.4);
    EXPECT_FALSE(state.isGoodTiltSmoothed);
}

TEST_F(PhoneTilt, TheWheelTiltsTheEditionsForPhones) {
    // The edition is global, so it is set back at the end. No angle is forced here; otherwise the
    // wheel would not be what moves it.
    Durazi::SetEdition(Durazi::Edition::Android);
    loop.Run(0.02);
    EXPECT_NEAR(state.yAngle, 30, 1e-3);
    engine::Inputs().TurnWheel({0, -15});
    loop.Run(0.02);
    EXPECT_EQ(state.ComputeGyroSetupInstructionType(), GoodAngle);
    Durazi::SetEdition(Durazi::Edition::Desktop);
}
