#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "engine/graphics/drawable.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/spline.h"
#include "engine/program/content.h"
#include "game/bodypose/pose_post_processors.h"
#include "game/character/avatar_3d_controller.h"
#include "game/character/avatar_preview.h"
#include "game/character/avatar_super_manager.h"
#include "game/character/biped_ik_solver.h"
#include "game/character/game_character.h"
#include "game/character/ik_avatar.h"
#include "game/character/stick_figure.h"
#include "game/playerdata/play_settings.h"
#include "tests/game/bodypose/people.h"

using namespace engine;
using namespace Durazi;
using Lumora::BodyPose;

namespace {

class Pages final : public Component, public GameSetup {
public:
    GameSetupState state = GameSetupState::None;
    GameSetupState GetSetupState() const override { return state; }
    void RegisterActionSetupController(ActionSetupController&) override {}
    void RegisterLifeController(LifeController&) override {}
    void RegisterGameStatsController(GameStatsController&) override {}
    Task<> HidePages() override { co_return; }
    void Change(GameSetupState to) {
        const GameSetupState from = std::exchange(state, to);
        SetupStateChanged.Raise(from, to);
    }
};

// The picture of the lanes and of the places: 17.78 by 10 metres, 1280 by 720 pixels.
struct Characters : testing::Test {
    LogCapture log;
    FrameLoop frames;
    Library library{AssetFolder()};
    World world{frames};
    AddressableAssetManager& assets = world.Root().Add<AddressableAssetManager>();
    Lumora::BodyPoseDetectionManager& poses = world.Root().AddChild("poses").Add<Lumora::BodyPoseDetectionManager>();
    Node& picture = world.Root().AddChild("picture");
    BodyPose pose = people::Standing(640, 310, 15);

    Characters() {
        AddContent(library);
        picture.size = {17.78f, 10};
    }
    AvatarSuperManager& Avatar(GameModeType mode, const char* name = "characters/generic") {
        auto& avatar = *Instantiate(*library.Load<Node>(name), world.Root()).Get<AvatarSuperManager>();
        avatar.InitializeForGameplay(mode, 0, {});
        avatar.characterCoreController->SetDetectionInfo(0, poses, picture);
        avatar.characterCoreController->SetVisible(true);
        return avatar;
    }
    void Show(double seconds = 0.5) {
        auto detection = std::make_shared<Lumora::BodyPoseDetection>();
        detection->frameSize = {1280, 720};
        pose.InvalidatePpi();
        detection->playerPoseByPlayerIndex = {Lumora::PlayerPose{pose, 0, 0}};
        for (double passed = 0; passed < seconds; passed += 1. / 60) {
            poses.captureBodyPoseDetectionWithPostProcessing.Raise(detection);
            frames.Run(1. / 60);
        }
    }
    void Put(BodyPose::NodeIndex node, float x, float y) { pose.nodes[node] = {x, y, true}; }
};

void ExpectNear(vec3 place, vec3 wanted, float tolerance = 0.01f) {
    EXPECT_LT(glm::distance(place, wanted), tolerance) << place.x << ' ' << place.y << ' ' << place.z;
}

}  // namespace

TEST_F(Characters, BringTheirHandsToWhereThePlayerHasThem) {
    Put(BodyPose::LeftWrist, 940, 160);
    for (auto mode : {GameModeType::Slash, GameModeType::Catch}) {
        const bool isSlash = mode == GameModeType::Slash;
        AvatarSuperManager& avatar = Avatar(mode);
        Show();
        auto& controller = *avatar.avatar3dController;
        // In the lanes one sees the back, so the right hand follows what is on the right of the screen.
        const Node& target = *(isSlash ? controller.rightWristTarget : controller.leftWristTarget);
        const BodyRig& rig = avatar.avatarAnimator->Rig();
        const Node& hand = rig[isSlash ? BodyRig::RightHand : BodyRig::LeftHand];
        if (isSlash) ExpectNear(target.position, {3.63f, 2.51f, 1.82f});
        EXPECT_LT(glm::distance(vec2(hand.WorldPosition()), vec2(target.WorldPosition())), 0.05);
        EXPECT_EQ(hand.WorldPosition().z > 0, isSlash) << "hands are in front of the person";
        const Node &elbow = isSlash ? *controller.rightElbowTarget : *controller.leftElbowTarget,
                   &ball = isSlash ? *avatar.gameplayRightHandBallContainer : *avatar.gameplayLeftHandBallContainer;
        ExpectNear(ball.WorldPosition(),
                   elbow.WorldPosition() + (target.WorldPosition() - elbow.WorldPosition()) * 1.3f);

        const vec3 before = target.position;
        pose.nodes[BodyPose::LeftWrist].isDetected = false;
        Show();
        EXPECT_EQ(target.position, before) << "a hidden wrist";
        avatar.GetNode().Destroy();
        Put(BodyPose::LeftWrist, 940, 160);
    }
}

TEST_F(Characters, KeepTheirSizeHoweverNearThePlayerIs) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Slash);
    const BodyRig& rig = avatar.avatarAnimator->Rig();
    std::vector<float> spans;
    for (float scale : {8.f, 16.f}) {
        pose = people::Standing(640, 300, scale);
        Show(1.5);
        spans.push_back(Avatar3dController::ComputeWingspan(*avatar.presetBipedIKSolver, world.Root()));
        EXPECT_NEAR(rig[BodyRig::Chest].WorldPosition().y, -0.7, 0.5);
    }
    EXPECT_NEAR(spans[0], spans[1], 0.2);
    EXPECT_NEAR(spans[0], 10, 0.8);
}

// Who leans over keeps the feet where they are; who walks takes steps.
TEST_F(Characters, StandOnTheirFeet) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Catch);
    Show();
    const BodyRig& rig = avatar.avatarAnimator->Rig();
    const auto foot = [&](BodyRig::Bone bone) { return rig[bone].WorldPosition(); };
    const vec3 left = foot(BodyRig::LeftFoot), right = foot(BodyRig::RightFoot);
    pose = people::Standing(660, 400, 15);  // ducks, and leans a little
    Show(0.4);
    ExpectNear(foot(BodyRig::LeftFoot), left, 0.15f);
    ExpectNear(foot(BodyRig::RightFoot), right, 0.15f);
    pose = people::Standing(900, 310, 15);
    Show(1.5);
    EXPECT_GT(foot(BodyRig::LeftFoot).x, left.x + 2.5f);
    EXPECT_GT(foot(BodyRig::RightFoot).x, right.x + 2.5f);
}

TEST_F(Characters, DuckWithThePlayerAndStayWhenDetectionsAreSlow) {
    for (auto mode : {GameModeType::Slash, GameModeType::Catch}) {
        AvatarSuperManager& avatar = Avatar(mode);
        pose = people::Standing(640, 310, 15);
        Show();
        const Node& chest = avatar.avatarAnimator->Rig()[BodyRig::Chest];
        const float before = chest.WorldPosition().y;
        pose = people::Standing(640, 450, 15);
        Show();
        EXPECT_LT(chest.WorldPosition().y, before - 1);
        for (int i = 0; i < 30; ++i) frames.Run(0.02);
        EXPECT_TRUE(avatar.avatar3dController->IsOn());
        avatar.GetNode().Destroy();
    }
}

TEST_F(Characters, HaveTheColoursOfTheHandsOnTheirSides) {
    const auto gloves = [](AvatarSuperManager& avatar) {
        const auto& material = avatar.avatarObject->Child("gloves")->Get<Renderer>()->material;
        return std::pair(material->values.at("left"), material->values.at("right"));
    };
    const auto slash = gloves(Avatar(GameModeType::Slash)), facing = gloves(Avatar(GameModeType::Catch));
    EXPECT_EQ(slash.first, facing.second);
    EXPECT_EQ(slash.second, facing.first);
}

TEST_F(Characters, WearWhatWasAskedForLast) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Slash);
    avatar.UpdateHatSkin(HatSkinType::Christmas);
    avatar.UpdateHatSkin(HatSkinType::None);
    avatar.UpdateHatSkin(HatSkinType::Christmas);
    frames.Run(0.02);
    const auto worn = [&] {
        std::vector<std::string> names;
        for (auto& child : avatar.hatAccessoryContainer->Children()) names.push_back(child->name);
        return names;
    };
    EXPECT_EQ(worn(), std::vector<std::string>{"christmas"});
    avatar.hatSkinConfig = std::make_shared<HatSkinConfig>();  // without templates
    avatar.UpdateHatSkin(HatSkinType::None);
    frames.Run(0.02);
    EXPECT_EQ(worn(), std::vector<std::string>{"christmas"}) << "keeps the old one";
}

TEST_F(Characters, FollowTheChoiceOfHatsInTheMenus) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Slash);
    Property<HatSkinType> hat;
    Property<FaceSkinType> face;
    avatar.FollowSkins(hat, face);
    frames.Run(0.02);
    EXPECT_EQ(avatar.hatAccessoryContainer->Children().at(0)->name, "nothing");
    hat.Set(HatSkinType::Christmas);
    frames.Run(0.02);
    EXPECT_EQ(avatar.hatAccessoryContainer->Children().at(0)->name, "christmas");
}

TEST_F(Characters, AreSeenWhileThePlayerPlays) {
    auto& setup = world.Root().Add<Pages>();
    Node& node = world.Root().AddChild("controller");
    node.SetActive(false);
    auto& character = node.Add<GameCharacterController>();
    character.videoFrameRect = picture;
    character.avatarConfig = library.Load<AvatarConfig>("characters/avatars");
    node.SetActive(true);
    PlaySettings settings;
    settings.looks[1] = {AvatarType::Female2B, HatSkinType::Christmas};
    character.Initialize(1, poses, setup);
    character.InitializeCharacter(GameModeType::Slash, settings).Forget();
    frames.Run(0.02);
    ASSERT_EQ(node.Children().size(), 1u);
    EXPECT_EQ(*node.Children()[0]->source, "characters/female2b");
    EXPECT_EQ(node.Children()[0]->Get<AvatarSuperManager>()->hatAccessoryContainer->Children().at(0)->name,
              "christmas");
    const auto& core = *node.Children()[0]->Get<CharacterCoreController>();
    const auto isVisible = [&] { return core.playerControlCores.at(0)->visible; };

    using enum GameSetupState;
    for (auto [state, visible] : {std::pair(TiltSetupPage, false),
                                  {PlayerPositionPage, false},
                                  {ActionSetupPage, true},
                                  {PlayingPage, true},
                                  {PausePage, false},
                                  {DeathPage, false}}) {
        setup.Change(state);
        EXPECT_EQ(isVisible(), visible) << EnumName(state);
    }
    character.SetManualToggle(true);
    EXPECT_FALSE(isVisible()) << "still on another page";
    setup.Change(PlayingPage);
    EXPECT_TRUE(isVisible());
    character.SetManualToggle(false);
    EXPECT_FALSE(isVisible());
}

TEST_F(Characters, AreLoadedOnceForPreviews) {
    Node& stage = world.Root().AddChild("stage");
    stage.SetActive(false);
    auto& preview = stage.Add<GameplayAvatarPreviewManager>();
    preview.avatarConfig = library.Load<AvatarConfig>("characters/avatars");
    preview.hatSkinConfig = library.Load<HatSkinConfig>("characters/hats");
    preview.faceSkinConfig = library.Load<FaceSkinConfig>("characters/faces");
    stage.SetActive(true);
    preview.Initialize(GameModeType::Slash, nullptr);
    const auto shown = [&] {
        frames.Run(0.02);
        frames.Run(0.02);
        std::vector<std::string> names;
        for (auto* avatar : stage.GetInTree<AvatarSuperManager>()) names.push_back(avatar->GetNode().name);
        return names;
    };
    preview.ShowHat(HatSkinType::Christmas);
    for (auto [type, name] : {std::pair(AvatarType::Male, "male"),
                              {AvatarType::Female, "female"},
                              {AvatarType(99), "female"},
                              {AvatarType::Male, "male"}}) {
        preview.ShowAvatar(type);
        EXPECT_EQ(shown(), std::vector<std::string>{name});
        EXPECT_EQ(stage.GetInTree<AvatarSuperManager>()[0]->hatAccessoryContainer->Children().size(), 1u);
    }
    EXPECT_EQ(stage.GetInTree<AvatarSuperManager>(true).size(), 2u);
}

TEST_F(Characters, HaveAStickFigureWithAHead) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Slash);
    StickManController& figure = *avatar.stickManController;
    EXPECT_FALSE(figure.GetNode().IsActive());
    figure.UpdateStickFigureConfig(int(PlayerPreference::SlashStickFigureConfig::Simple));
    Show(0.02);
    const auto& at = figure.forGameplay;
    for (auto& [node, place] : {std::pair(at.leftShoulder, vec3(-1, 4, 0)),
                                {at.rightShoulder, {1, 4, 0}},
                                {at.leftThigh, {-1, 0, 0}},
                                {at.rightThigh, {1, 0, 0}},
                                {at.nose, {0, 6, 0}}})
        node->SetWorldPosition(place);
    figure.OnLateUpdate();
    EXPECT_NEAR(figure.headLine->startWidth, 1.2, 1e-4);
    ExpectNear(figure.headLine->GetNode().LocalToWorld(figure.headLine->points[0]), {0, 4.48f, 0});
    ExpectNear(figure.headLine->GetNode().LocalToWorld(figure.headLine->points[1]), {0, 5.68f, 0});
}

TEST_F(Characters, CopyArmsByTheirTargets) {
    AvatarSuperManager& avatar = Avatar(GameModeType::Slash);
    avatar.Initialize(AvatarUsageType::LandingView, GameModeType::Slash);
    const auto addFollower = [&] {
        Node& body = world.Root().AddChild("follower");
        body.SetActive(false);
        auto& follower = body.Add<Lumora::BodyPoseFollower>();
        follower.bodyPoseDetectionManager = poses;
        for (auto index : {BodyPose::Chest, BodyPose::LeftElbow, BodyPose::LeftWrist}) {
            auto& point = world.Root().AddChild("point").Add<Lumora::MotionBodyNode>();
            point.nodeIndex = index;
            follower.poseNodes.push_back(point);
        }
        body.SetActive(true);
        return Ref(follower);
    };
    auto target = std::make_shared<Node>("target");
    auto& controller = target->Add<Lumora::MotionNodeController>();
    controller.coordinatesType = Lumora::CoordinatesType::AspectNormalized;
    controller.positionMode = Lumora::MotionNodeController::PositionMode::RelativeToNode;
    target->Add<SpriteRenderer>();
    target->Add<Lumora::PoseNodeIKTarget>();
    Node& frame = world.Root().AddChild("frame");
    frame.position = {0, 9, 0};
    frame.scale = {10, 10, 10};  // metres for the height of the picture

    auto& copies = avatar.avatarObject->Add<Lumora::IKAvatarController>();
    copies.targetTemplate = Asset<Lumora::PoseNodeIKTarget>(target, target->Get<Lumora::PoseNodeIKTarget>());
    copies.poseFollower = addFollower();
    copies.targetsParent = frame;
    Put(BodyPose::LeftElbow, 760, 330);
    Put(BodyPose::LeftWrist, 800, 200);
    const auto show = [&] {
        auto detection = std::make_shared<Lumora::BodyPoseDetection>();
        detection->frameSize = {1280, 720};
        detection->playerPoseByPlayerIndex = {Lumora::PlayerPose{pose, 0, 0}};
        for (int i = 0; i < 60; ++i) {
            poses.captureBodyPoseDetection.Raise(detection);
            frames.Run(0.02);
        }
    };
    show();
    ASSERT_EQ(copies.Targets().size(), 2u);
    const Node& wrist = copies.Targets().at(BodyPose::LeftWrist)->GetNode();
    EXPECT_EQ(wrist.name, "LeftWrist");
    ExpectNear(wrist.position, {160 / 720.f, 110 / 720.f, 0.3f});
    EXPECT_TRUE(wrist.Get<Renderer>()->IsEnabled());
    const BodyRig& rig = avatar.avatarAnimator->Rig();
    EXPECT_LT(glm::distance(vec2(rig[BodyRig::LeftHand].WorldPosition()), vec2(wrist.WorldPosition())), 0.1);

    pose.nodes[BodyPose::LeftElbow].isDetected = false;
    show();
    EXPECT_FALSE(copies.Targets().at(BodyPose::LeftElbow)->GetNode().Get<Renderer>()->IsEnabled());
    EXPECT_LT(glm::distance(vec2(rig[BodyRig::LeftHand].WorldPosition()), vec2(wrist.WorldPosition())), 0.1);
}

TEST_F(Characters, DrawSmoothLinesThroughPointsOfTheBody) {
    Node& node = world.Root().AddChild("line");
    node.SetActive(false);
    auto& connector = node.Add<PoseSplineConnector>();
    auto& spline = node.Add<SplineRenderer>();
    connector.spline = spline;
    connector.videoFrameRect = picture;
    connector.bodyPoseDetectionManager = poses;
    for (auto index : {BodyPose::LeftWrist, BodyPose::LeftElbow, BodyPose::LeftShoulder})
        connector.nodeConfigs.push_back({{{{int(index), 1}}}, vec4(1), 0.2f});
    node.SetActive(true);
    Show(0.1);
    ASSERT_EQ(spline.points.size(), 3u);
    const vec2 elbow = pose.GetNode(BodyPose::LeftElbow).ToVector2();
    ExpectNear(spline.points[1].position, {(elbow.x - 640) / 72, (360 - elbow.y) / 72, 0});
    DrawList list;
    spline.Draw(list);
    EXPECT_GT(list.items.at(0).mesh->vertices.size(), 30u);

    pose.nodes[BodyPose::LeftElbow].isDetected = false;
    Show(0.1);
    EXPECT_EQ(spline.points.size(), 2u);
    EXPECT_TRUE(connector.IsOn());
}
