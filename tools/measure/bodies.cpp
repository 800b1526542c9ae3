// From poses to what notes are judged by.
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/program/content.h"
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/devtools/dancer.h"
#include "game/gameplay/control_managers.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/global_options.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace Durazi;
using namespace std::chrono_literals;

namespace {

// Everything of a play that follows two players, without the play.
struct TwoBodies {
    TwoBodies() {
        Lumora::GlobalOptions::Shared().processExternalDetection = true;
        Inputs().SetCursorVisible(false);  // as in a play
        AddContent(library);
        Node& tracking = world.Root().AddChild("tracking");
        camera = tracking.Add<Lumora::CvDetectionManager>();
        camera->numOfPlayers = 2;
        Node& poses = Instantiate(*library.Load<Node>("gameplay/body/poses"), world.Root());
        auto& manager = *poses.GetInTree<Lumora::BodyPoseDetectionManager>().at(0);
        manager.coreDetectionManager = camera;
        camera->receivedDataPacket.Add(manager, [&](auto& packet) { manager.ProcessDataPacketIfNeeded(packet); });
        for (int player : {0, 1}) {
            Node& body = Instantiate(*library.Load<Node>("gameplay/body/places"), world.Root());
            body.position.x = 10000.f * float(player);
            body.Get<PlayerGameControlManager>()->Initialize(player, manager);
        }
        auto note = std::make_shared<NoteItem>();
        note->noteType = NoteItemType::Crazy;  // both hands shake all the time
        note->endTimestamp = 1000;
        for (Dancer& dancer : dancers) dancer.Learn({note});
        for (int i = 0; i < 60; ++i) Frame();
    }
    ~TwoBodies() { Lumora::GlobalOptions::Shared().processExternalDetection = false; }

    void ShowPlayers() {
        Lumora::BodyPoseDetection detection;
        detection.frameSize = {1280, 720};
        detection.transformInfo.displayFrameSize = cv::Size2d(1280, 720);
        for (int i : {0, 1})
            detection.playerPoseByPlayerIndex.push_back(
                Lumora::PlayerPose{dancers[i].PoseAt(loop.Time(), {i ? 960 : 320, 250}, 8), loop.Time() + 1, i});
        Lumora::DataPacketWriter writer;
        detection.Write(writer);
        camera->ReceiveDataPacket(Lumora::DataPacket(writer.GetBuffer()));
    }
    void Frame() {
        if (loop.Frame() % 2) ShowPlayers();
        loop.Run(1. / 60);
    }

    LogCapture log;  // what the tracking says doesn't belong between the figures
    FrameLoop loop;
    Library library{AssetFolder()};
    World world{loop};
    Ref<Lumora::CvDetectionManager> camera;
    Dancer dancers[2];
};

const Figure frame("a frame of all that follows two bodies and judges them", 300us, [](auto& state) {
    TwoBodies bodies;
    for (auto _ : state) bodies.Frame();
});
const Figure arrival("from the arrival of two poses to the moved controls", 1000ms / 60, [](auto& state) {
    TwoBodies bodies;
    for (auto _ : state) {
        bodies.ShowPlayers();
        state.PauseTiming();
        bodies.loop.Run(1. / 60);
        state.ResumeTiming();
    }
});

}  // namespace
