#include "game/state/storage/EncryptedJsonFileStorage.h"

#include <fstream>

#include "engine/core/Encoding.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

using Engine::Files;
using Engine::Json;
using Storage = EncryptedJsonFileStorage;

struct Tree : Setting<> {
    explicit Tree(const std::string& goods) : count(goods, 0) { AddSyncedSettings(count, name); }
    Setting<int> count;
    Setting<std::string> name{"name", "Guest"};
};

class EncryptedJsonFileStorageTest : public StateTest {
protected:
    static Json Decode(const std::string& file) {
        const auto content = Json::parse(file).at("Content").get<std::string>();
        const auto wrapper = Json::parse(AESUtility::Decrypt(Engine::FromBase64(content)));
        return Json::parse(Engine::Gunzip(Engine::FromBase64(wrapper.at("gzip").get<std::string>())));
    }

    Tree gold{"gold"}, level{"level"};
    const Storage::Trees trees = {&gold, &level};
    const std::filesystem::path file = folder / "data.json";
    const std::string guid = "0F8fad5b-d9cb-469f-a165-70867728950e";
};

}  // namespace

TEST_F(EncryptedJsonFileStorageTest, NewestOfManySnapshotsIsWritten) {
    for (int count = 1; count <= 100; ++count) {
        gold.count.SetValue(count);
        level.count.SetValue(-count);
        Storage::Save(trees);
    }
    Storage::Wait();
    EXPECT_EQ(Decode(Files::Read(file).value()).dump(), R"({"gold":100,"level":-100})");

    gold.Reset();
    level.name.SetValue("gone");
    EXPECT_TRUE(Storage::Load(trees));
    EXPECT_EQ(gold.count.GetValue(), 100);
    EXPECT_EQ(level.name.GetValue(), "Guest");

    Storage::Save(trees);
    Storage::Clear();
    EXPECT_FALSE(Files::Read(file));
    EXPECT_FALSE(Storage::Load(trees));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(EncryptedJsonFileStorageTest, DamagedFileIsSetAside) {
    gold.count.SetValue(3);
    Storage::Save(trees);
    Storage::Wait();
    const std::string sound = Files::Read(file).value();
    std::string garbled = sound;
    garbled[40] ^= 1;
    for (const std::string& damaged : {std::string(), sound.substr(0, 60), garbled, std::string(R"({"Other":""})")}) {
        Files::Write(file, damaged);
        EXPECT_FALSE(Storage::Load(trees));
        EXPECT_EQ(gold.count.GetValue(), 3);
        EXPECT_FALSE(Files::Read(file));
        const std::string log = TakeLog();
        EXPECT_NE(log.find("logCode:EncryptedJsonException"), std::string::npos);
        EXPECT_NE(log.find("set aside as " + file.string()), std::string::npos);
    }
}

TEST_F(EncryptedJsonFileStorageTest, CheckpointsCanBeListedLoadedAndDeleted) {
    const std::string later = "00000000-0000-0000-0000-000000000001";
    gold.count.SetValue(5);
    EXPECT_TRUE(Storage::CreateCheckpoint(trees, guid));
    EXPECT_TRUE(Storage::CreateCheckpoint(trees, later));
    for (const char* other : {"data.json", "backup.json", "data_x.json"}) Files::Write(folder / other, "{}");
    std::filesystem::last_write_time(folder / ("data_" + guid + ".json"),
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));

    const auto checkpoints = Storage::GetAllCheckpoints();
    ASSERT_EQ(checkpoints.size(), 2u);
    EXPECT_EQ(checkpoints[0].uuid, guid);
    EXPECT_NEAR((Engine::Clock::GetUtc() - checkpoints[0].creationTime) / std::chrono::seconds(1), 3600, 60);

    gold.Reset();
    EXPECT_TRUE(Storage::LoadCheckpoint(trees, guid));
    EXPECT_EQ(gold.count.GetValue(), 5);
    Storage::DeleteCheckpoint(guid);
    EXPECT_FALSE(Storage::LoadCheckpoint(trees, guid));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(EncryptedJsonFileStorageTest, CheckpointNamesMustBeGuids) {
    std::filesystem::create_directories(folder / "data_");
    for (const std::string name : {"", "x", "/../victim", "0f8fad5b-d9cb-469f-a165-70867728950e/../../x"}) {
        EXPECT_FALSE(Storage::CreateCheckpoint(trees, name));
        EXPECT_FALSE(Storage::LoadCheckpoint(trees, name));
    }
    Files::Write(folder / "victim.json", "");
    Storage::DeleteCheckpoint("/../victim");
    EXPECT_TRUE(Files::Read(folder / "victim.json"));
}

}  // namespace Corvex
