#include <gtest/gtest.h>

#include "engine/base/storage.h"
#include "game/core/list_config.h"
#include "game/core/singleton.h"
#include "game/core/singleton_spawner.h"

using namespace engine;
using namespace Durazi;

namespace SingletonTest {
struct Service final : Singleton<Service> {};
struct Waiting final : Component {
    static inline std::string found;
    void OnCreate() override { found += SingletonTest::Service::Instance() ? "service " : "nothing "; }
};
struct Names final : SingletonDataAsset<Names> {
    std::string first;
    void Fields(FieldList& f) override { FIELDS(f, first); }
};
}  // namespace SingletonTest
template struct engine::Registered<SingletonTest::Service>;
template struct engine::Registered<SingletonTest::Waiting>;
template struct engine::Registered<SingletonTest::Names>;

class Singletons : public testing::Test {
protected:
    Singletons() { std::filesystem::create_directories(folder); }
    ~Singletons() override {
        EndProgram();
        std::filesystem::remove_all(folder);
    }
    std::filesystem::path folder = DataFolder() / "singletons";
    LogCapture log;
    FrameLoop loop;
    World world{loop};
};

TEST_F(Singletons, AreMadeOnceBeforeWhatWaitsForThem) {
    using namespace SingletonTest;
    WriteFileSafely(folder / "service.scene", "Service {}");
    WriteFileSafely(folder / "main.scene", R"(
        node spawner {
            SingletonSpawner {
                configs: [ { type: Common  objectTemplate: service } { type: Common  objectTemplate: service } ]
                activatePostSpawn: [ waiting ]
            }
        }
        node waiting { active: false  Waiting {} })");
    Library library(folder);
    auto scene = library.Load<Node>("main");
    auto start = [&] {
        log.Clear();
        Waiting::found.clear();
        world.Load(scene).Forget();
        loop.Run(0.1);
        EXPECT_EQ(Waiting::found, "service ");
    };
    start();
    EXPECT_EQ(log.Texts(), (std::vector<std::string>{"Set SingletonTest.Service singleton"}));
    loop.Run(0.1);
    EXPECT_EQ(world.Root().Children().front()->Children().size(), 1u);  // the spawner is gone

    start();
    EXPECT_TRUE(log.Texts().empty());

    SingletonSpawner::KillAllSingletons();
    start();
    EXPECT_EQ(log.Texts(), (std::vector<std::string>{"Unset SingletonTest.Service singleton",
                                                     "Set SingletonTest.Service singleton"}));
    EXPECT_TRUE(Service::Instance());
}

TEST_F(Singletons, AMissingTemplateLeavesTheOthersAsleep) {
    WriteFileSafely(folder / "main.scene", R"(
        SingletonSpawner { configs: [ { objectTemplate: service } ]  activatePostSpawn: [ waiting ] }
        node waiting { active: false  Waiting {} })");
    Library library(folder);
    SingletonTest::Waiting::found.clear();
    Instantiate(*library.Load<Node>("main"), world.Root());
    loop.Run(0.1);
    EXPECT_EQ(SingletonTest::Waiting::found, "");
    EXPECT_FALSE(log.Texts().empty());
}

TEST_F(Singletons, ADataAssetIsFoundByItsClass) {
    using SingletonTest::Names;
    {
        Library empty(folder);
        EXPECT_THROW(Names::Instance(), std::runtime_error);
    }
    WriteFileSafely(folder / "other.data", "StringListConfig { contents: [ Names ] }");
    WriteFileSafely(folder / "b.data", "Names { first: Bert }");
    WriteFileSafely(folder / "a.data", "// the best\nNames{ first: Ada }");
    Library library(folder);
    EXPECT_EQ(Names::Instance().first, "Ada");
    EXPECT_EQ(&Names::Instance(), &Names::Instance());
    EXPECT_EQ(log.Lines().size(), 1u);
}
