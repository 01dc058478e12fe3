#include <gmock/gmock.h>

#include <fstream>

#include "sdk/Folder.h"
#include "sdk/common/collections/StorageQueue.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::Pair;

class StorageTests : public testing::Test {
protected:
    const Folder folder;
    const FileSystemStorageDictionaryFactory factory{folder.path};
};

TEST_F(StorageTests, EachEntryIsStoredInItsOwnFile) {
    const auto dictionary = factory.Create("Vantor.A/B");
    dictionary->Set("a", "1");
    dictionary->Set("???", "2");   // this key has a slash in Base64
    dictionary->Set("A", "3");
    dictionary->Set("b", "4");
    EXPECT_TRUE(dictionary->Remove("b"));
    EXPECT_FALSE(dictionary->Remove("b"));
    EXPECT_TRUE(std::filesystem::exists(folder.path / "VmFudG9yLkEvQg==" / "Pz8_"));
    EXPECT_THAT(factory.Create("Vantor.A/B")->GetAll(), ElementsAre(Pair("???", "2"), Pair("A", "3"), Pair("a", "1")));
    EXPECT_TRUE(factory.Exists("Vantor.A/B"));
    factory.Delete("Vantor.A/B");
    EXPECT_FALSE(factory.Exists("Vantor.A/B"));
}

TEST_F(StorageTests, DamagedEntriesDoNotAffectOthers) {
    factory.Create("a")->Set("key", "1");
    const auto place = folder.path / "YQ==";
    std::ofstream(place / "no!name");
    std::ofstream(place / ".draft-1-1");
    const LogLines lines;
    const auto dictionary = factory.Create("a");
    EXPECT_THAT(dictionary->GetAll(), ElementsAre(Pair("key", "1")));
    EXPECT_EQ(lines.size(), 2);
    EXPECT_EQ(folder.CountFiles(), 2);   // the entry and the marker file
    dictionary->Clear();
    EXPECT_EQ(folder.CountFiles(), 1);
}

TEST_F(StorageTests, QueuesKeepTheirOrderAndTheirType) {
    StorageQueueCache queues(factory);
    const auto queue = queues.Get<int>("a");
    EXPECT_EQ(queue->Dequeue(), std::nullopt);
    for (int i : {1, 2, 3}) queue->Enqueue(i);
    queues.Get<std::string>("b")->Enqueue("other");
    EXPECT_EQ(queue->Dequeue(), 1);
    EXPECT_EQ(queues.Get<int>("a"), queue);
    EXPECT_EQ(queues.Get<std::string>("a"), nullptr);

    StorageQueueCache next(factory);
    EXPECT_EQ(next.Get<int>("a")->Dequeue(), 2);
    EXPECT_EQ(next.Get<int>("a")->Peek(), 3);
    next.Get<int>("a")->Clear();
    EXPECT_EQ(next.Get<int>("a")->Peek(), std::nullopt);
    EXPECT_EQ(next.Get<std::string>("b")->Peek(), "other");
}

}  // namespace
}  // namespace Vantor::CommonSdk
