#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/common/collections/FileSystemCache.h"
#include "sdk/common/collections/MemoryCache.h"
#include "sdk/executor/Frames.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MemoryCacheTests : public testing::Test, protected Frames {
protected:
    MemoryCacheTests() {
        Engine::Clock::Stop();
        cache.pruneEvery = 1;
        cache.onKeysDeleted.Add(
            [this](const std::vector<std::string>& keys) { deleted.push_back(fmt::to_string(fmt::join(keys, ""))); });
    }
    std::vector<std::string> TakeDeleted() { return std::exchange(deleted, {}); }

    MemoryCache<std::string, std::string> cache{executor};
    std::vector<std::string> deleted;
};

TEST_F(MemoryCacheTests, OldestEntryIsEvictedFirst) {
    cache.limits.maxSize = 3;
    for (const char* key : {"a", "b", "c", "d"}) cache.Put(key, key);
    EXPECT_THAT(TakeDeleted(), ElementsAre("a"));
    cache.Get("c");   // reading doesn't make an entry newer
    cache.Put("b", "new");
    cache.Put("e", "e");
    EXPECT_THAT(TakeDeleted(), ElementsAre("c"));
    EXPECT_THAT(cache.GetValues(), ElementsAre("d", "new", "e"));
    cache.InvalidateAll();
    EXPECT_THAT(TakeDeleted(), ElementsAre("dbe"));
}

TEST_F(MemoryCacheTests, ReplacedValuesNoLongerCountTowardsTheByteLimit) {
    cache.valueSizer = [](const std::string& value) { return value.size(); };
    cache.limits.maxBytes = 10;
    cache.Put("a", "1234");
    cache.Put("b", "1234");
    cache.Put("a", "12");
    cache.Put("c", "1234");
    EXPECT_THAT(TakeDeleted(), IsEmpty());
    cache.Put("a", "12345");
    EXPECT_THAT(TakeDeleted(), ElementsAre("b"));
}

TEST_F(MemoryCacheTests, ExpiredEntriesAreRemovedByThePeriodicJob) {
    cache.pruneEvery = 100;
    cache.limits.maxAge = 1min;
    cache.valueProvider = [](const std::string& key) { return key + "!"; };
    EXPECT_EQ(cache.Get("a"), "a!");
    Engine::Clock::Advance(299);
    Step();
    EXPECT_THAT(TakeDeleted(), IsEmpty());
    for (int i = 0; i < 2; ++i) {   // the periodic job must run more than once
        Engine::Clock::Advance(301);
        Step();
        EXPECT_THAT(TakeDeleted(), ElementsAre("a"));
        cache.Get("a");
    }
}

class FileSystemCacheTests : public testing::Test, protected Frames {
protected:
    using Cache = FileSystemCache<std::string>;

    FileSystemCacheTests() { Engine::Clock::Stop(); }

    std::unique_ptr<Cache> Make(const Cache::Options& options = {}) {
        return std::make_unique<Cache>(root, std::make_shared<DefaultCachePersister<std::string>>(), executor, options);
    }
    void Wait(double seconds) {
        Engine::Clock::Advance(seconds);
        Step();
    }

    const Folder folder;
    const std::filesystem::path root = folder.path / "cache";
};

TEST_F(FileSystemCacheTests, EntriesAndTheirOrderSurviveARestart) {
    for (const char* key : {"d", "a", "c", "b"}) {
        Make()->Put(key, key);
        Wait(1);
    }
    const auto cache = Make({.limits = {.maxSize = 2}, .useLastAccessTime = true});
    EXPECT_EQ(cache->Get("d"), "d");   // reading makes this entry the newest
    cache->Prune();
    EXPECT_EQ(cache->GetCount(), 2);
    EXPECT_TRUE(cache->ContainsKey("d") && cache->ContainsKey("b"));
    EXPECT_EQ(folder.CountFiles(), 3);   // two entries and the version file
}

TEST_F(FileSystemCacheTests, ExpiredEvictedAndDeletedEntriesAreMisses) {
    const auto cache = Make({.limits = {.maxBytes = 5, .maxAge = 1h}});
    cache->Put("a", "123");
    cache->Put("b", "123");
    Wait(0.01);   // lets the cache evict an entry
    EXPECT_EQ(cache->Get("a"), std::nullopt);
    EXPECT_EQ(cache->Get("b"), "123");
    Engine::Clock::Advance(3601);
    EXPECT_TRUE(cache->ContainsKey("b"));
    EXPECT_EQ(cache->Get("b"), std::nullopt);
    EXPECT_EQ(folder.CountFiles(), 1);
    cache->Put("c", "1");
    std::filesystem::remove_all(root);
    EXPECT_EQ(cache->Get("c"), std::nullopt);
    EXPECT_EQ(cache->GetCount(), 0);
}

TEST_F(FileSystemCacheTests, LeftoversAndEntriesOfOtherVersionsAreDeleted) {
    Make()->Put("a", "1");
    const auto file = *std::filesystem::directory_iterator(*std::filesystem::directory_iterator(root));
    const std::string name = file.path().filename();
    std::ofstream(file.path().parent_path() / ('.' + name + ".body"));
    std::ofstream(file.path().parent_path() / ".0123.body");
    std::ofstream(file.path().parent_path() / ".draft-1-1");
    EXPECT_EQ(Make()->Get("a"), "1");
    EXPECT_EQ(folder.CountFiles(), 3);
    std::ofstream(folder.path / ".cache.version") << "0";
    EXPECT_EQ(Make()->Get("a"), std::nullopt);
    EXPECT_EQ(folder.CountFiles(), 1);
}

TEST_F(FileSystemCacheTests, CacheStaysEmptyIfItsFolderCannotBeCreated) {
    std::ofstream(root.string());
    const LogLines lines;
    const auto cache = Make();
    EXPECT_EQ(lines.size(), 1);
    cache->Put("a", "1");
    EXPECT_EQ(cache->Get("a"), std::nullopt);
    EXPECT_EQ(lines.size(), 1);
}

}  // namespace
}  // namespace Vantor::CommonSdk
