#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

#include "sdk/Folder.h"
#include "sdk/common/collections/StorageQueue.h"
#include "sdk/common/http/CachedHttpService.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

// Starts a process that writes to the cache, the dictionary and the queue without a pause, and kills it at a random time.
// The process reports each round that it has finished.
class KillTests : public testing::Test, protected Frames {
protected:
    using Cache = FileSystemCache<HttpCacheEntry>;

    static constexpr const char* name = "Test";

    std::unique_ptr<Cache> OpenCache() {
        return std::make_unique<Cache>(folder.path / "cache", std::make_shared<HttpCachePersister>(), executor,
                                       Cache::Options());
    }

    void WriteFrom(int round, int report) {
        const auto cache = OpenCache();
        const auto dictionary = stores.Create(name);
        StorageQueueCache queues(stores);
        const auto queue = queues.Get<int>("queue");
        while (true) {
            ++round;
            const std::string text(1 + round % 50 * 200, static_cast<char>('a' + round % 26));
            HttpCacheEntry entry{.eTag = text.substr(0, 1)};
            entry.response.statusCode = 200;
            entry.response.rawBody = std::make_shared<const std::string>(text);
            cache->Put("address", entry);
            dictionary->Set("key", text);
            dictionary->Set("round", std::to_string(round));
            queue->Enqueue(round);
            if (write(report, &round, sizeof(round)) != sizeof(round)) _exit(1);
        }
    }

    // Returns the last round that the program has finished.
    int RunAndKill(int round, int microseconds) {
        int pipes[2];
        EXPECT_EQ(pipe(pipes), 0);
        const pid_t child = fork();
        if (child == 0) {
            close(pipes[0]);
            WriteFrom(round, pipes[1]);
        }
        close(pipes[1]);
        usleep(microseconds);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        for (int finished; read(pipes[0], &finished, sizeof(finished)) == sizeof(finished);) round = finished;
        close(pipes[0]);
        return round;
    }

    static bool IsWhole(const std::string& text) { return !text.empty() && text.find_first_not_of(text[0]) == text.npos; }

    const Folder folder;
    const FileSystemStorageDictionaryFactory stores{folder.path / "stores"};
};

TEST_F(KillTests, KilledProcessLeavesWholeFilesAndLosesNoFinishedRound) {
    std::mt19937 random(7);
    const LogLines lines;
    int round = 0;
    unsigned longestLife = 20'000;   // in microseconds
    for (int kills = 0; kills < 30; ++kills) {
        const int last = RunAndKill(round, static_cast<int>(500 + random() % longestLife));
        if (last == round) longestLife += longestLife / 4;   // the lifetime was too short for a slow machine
        {
            const auto entry = OpenCache()->Get("address");
            if (entry) {   // caches may lose entries
                EXPECT_TRUE(IsWhole(entry->response.GetBytes()));
                EXPECT_EQ(entry->eTag, entry->response.GetBytes().substr(0, 1));   // headers and body must be from the same round
            }
            const auto dictionary = stores.Create(name);
            if (last > 0) EXPECT_TRUE(IsWhole(dictionary->Get("key").value_or("")));
            const int found = std::stoi(dictionary->Get("round").value_or("0"));
            EXPECT_GE(found, last);
            EXPECT_LE(found, last + 1);

            StorageQueueCache queues(stores);
            const auto queue = queues.Get<int>("queue");
            int latest = 0;
            while (const auto next = queue->Dequeue()) {
                EXPECT_GT(*next, latest);
                latest = *next;
            }
            EXPECT_GE(latest, last == round ? 0 : last);
            round = std::max(found, latest);
        }
        EXPECT_LE(folder.CountFiles(), 8);   // entries and marker files, but no temporary files
    }
    EXPECT_GT(round, 0);
}

}  // namespace
}  // namespace Vantor::CommonSdk
