#include "engine/platform/Preferences.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

class PreferencesTest : public testing::Test {
protected:
    PreferencesTest() {
        Files::SetDataFolder(folder);
        Log::SetPrinting(false);
    }
    ~PreferencesTest() override {
        Preferences::Close();
        fs::remove_all(folder);
    }

    std::string ReadStore() {
        Preferences::Close();
        return Files::Read(store).value();
    }

    const fs::path folder = fs::temp_directory_path() / ("preferences-" + std::to_string(getpid()));
    const fs::path store = folder / "preferences.db";
};

}  // namespace

TEST_F(PreferencesTest, PreferencesSurviveARestart) {
    EXPECT_FALSE(Preferences::Has("a"));
    Preferences::SetText("a", "'; DROP TABLE preferences; --");
    Preferences::SetNumber("b", -7);
    Preferences::Change({{"c", ""}, {"d", "x"}});
    Preferences::Delete("d");
    Preferences::Close();

    EXPECT_EQ(Preferences::GetText("a"), "'; DROP TABLE preferences; --");
    EXPECT_EQ(Preferences::GetNumber("b"), -7);
    EXPECT_EQ(Preferences::GetNumber("a", 3), 3);
    EXPECT_TRUE(Preferences::Has("c"));
    EXPECT_FALSE(Preferences::Has("d"));

    Preferences::DeleteAll();
    Preferences::Close();
    EXPECT_FALSE(Preferences::Has("a"));
}

TEST_F(PreferencesTest, DamagedStoreIsSetAsideAndReplaced) {
    Preferences::Change({{"a", std::string(50'000, 'a')}, {"b", std::string(50'000, 'b')}});
    const std::string sound = ReadStore();
    const std::pair<const char*, std::string> damages[] = {
        {"truncated", sound.substr(0, sound.size() / 2)},
        {"garbled beginning", std::string(sound).replace(0, 50, 50, '?')},
        {"renamed column", std::string(sound).replace(sound.find("value TEXT"), 5, "vblue")},
        {"readable, but not writable", std::string(sound).replace(32, 4, "????")},   // the number of the first unused page
    };
    for (const auto& [damage, bytes] : damages) {
        Preferences::Close();
        Files::Write(store, bytes);
        EXPECT_TRUE(Preferences::GetKeys().empty()) << damage;
        Preferences::SetText("new", "1");
        Preferences::Close();
        EXPECT_TRUE(Preferences::Has("new")) << damage;
    }
    const auto isAside = [](auto& entry) {
        return entry.path().string().find("preferences.db.damaged-") != std::string::npos;
    };
    EXPECT_GT(std::ranges::count_if(fs::directory_iterator(folder), isAside), 0);
}

// The log listener writes preferences while an error about them is being logged. That must not cause a deadlock.
TEST_F(PreferencesTest, PreferencesAreKeptInMemoryWhileTheDiskIsFull) {
    Preferences::SetText("a", "before");
    int errors = 0;
    const int token = Log::AddListener([&](auto&&...) { Preferences::SetNumber("errors", ++errors); });
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual = {};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full = {1, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    for (const char* text : {"one", "two", "three"}) {
        Preferences::SetText("a", text);
        Preferences::Flush();
    }
    EXPECT_FALSE(Preferences::AreWritten());
    setrlimit(RLIMIT_FSIZE, &usual);
    Preferences::Flush();
    Log::RemoveListener(token);
    EXPECT_TRUE(Preferences::AreWritten());
    EXPECT_EQ(errors, 1) << "repeated errors must be logged only once";
    Preferences::Close();
    EXPECT_EQ(Preferences::GetText("a"), "three");
    EXPECT_EQ(Preferences::GetNumber("errors"), 1);
}

}  // namespace Engine
