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
    EXPECT_FALSE(Preferences::WereDamaged());

    Preferences::DeleteAll();
    Preferences::Close();
    EXPECT_FALSE(Preferences::Has("a"));
}

TEST_F(PreferencesTest, ReadableValuesOfADamagedStoreAreKept) {
    std::map<std::string, std::string> texts;
    for (int i = 0; i < 3000; ++i) texts.emplace("key" + std::to_string(i), std::string(40, 'a'));
    Preferences::Change({texts.begin(), texts.end()});
    const std::string sound = ReadStore();
    const auto redefine = [&](std::string_view part, std::string_view damaged) {
        return std::string(sound).replace(sound.find(part), part.size(), damaged);
    };

    const auto count = [&] {
        return std::ranges::count_if(texts, [](auto& text) { return Preferences::Has(text.first); });
    };
    const struct {
        const char* damage;
        std::string bytes;
        int kept;
    } cases[] = {
        {"truncated", sound.substr(0, sound.size() / 2), 500},
        {"garbled page", std::string(sound).replace(sound.size() / 2, 5000, 5000, '\x7f'), 2000},
        {"garbled beginning", std::string(sound).replace(0, 50, 50, '?'), 0},
        {"renamed table", redefine("TABLE", "TABLY"), 3000},
        {"renamed column", redefine("value TEXT", "vblue TEXT"), 3000},
        {"additional column", redefine("value TEXT", "value,TEXT"), 3000},
    };
    for (auto& [damage, bytes, kept] : cases) {
        Preferences::Close();
        Files::Write(store, bytes);
        EXPECT_TRUE(Preferences::WereDamaged()) << damage;
        EXPECT_GE(count(), kept) << damage;
        Preferences::SetText("new", "1");
        Preferences::Close();
        EXPECT_FALSE(Preferences::WereDamaged()) << damage;
        EXPECT_GE(count(), kept) << damage;
        EXPECT_TRUE(Preferences::Has("new")) << damage;
    }
    const auto isAside = [](auto& entry) {
        return entry.path().string().find("preferences.db.damaged-") != std::string::npos;
    };
    EXPECT_EQ(std::ranges::count_if(fs::directory_iterator(folder), isAside), std::ssize(cases));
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
