#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <string>

#include <gtest/gtest.h>

// ARCHITECTURE.md lists the rooms of the house from the top down, and who may look up.
TEST(House, IncludesGoDown) {
    std::ifstream architecture("ARCHITECTURE.md");
    const auto forEachLine = [&](const std::string& block, const auto& use) {
        std::string line;
        while (std::getline(architecture, line) && line != "```" + block) {}
        while (std::getline(architecture, line) && line != "```") use(line);
    };
    std::map<std::string, int> floors;
    forEachLine("floors", [&](const std::string& line) {
        floors.emplace(line.substr(0, line.find(' ')), -std::ssize(floors));
    });
    ASSERT_FALSE(floors.empty());
    std::set<std::string> exceptions;   // "config/PlayerFacts.cpp state"
    forEachLine("exceptions", [&](const std::string& line) { exceptions.insert(line.substr(0, line.find("  "))); });

    const auto getRoom = [](const std::filesystem::path& path) {   // "game/popups/messages/PopupDog.h" is in popups
        auto part = path.begin();
        return (*part == "game" ? *++part : *part).stem().string();
    };
    std::set<std::string> used;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const auto path = std::filesystem::relative(entry, "src");
        const std::string room = getRoom(path);
        ASSERT_TRUE(floors.contains(room)) << path << " stands on no floor of ARCHITECTURE.md";
        std::ifstream source(entry.path());
        std::string line;
        while (std::getline(source, line)) {
            if (!line.starts_with("#include \"")) continue;
            const std::string included = line.substr(10, line.rfind('"') - 10);
            const std::string above = getRoom(included);
            if (floors[above] <= floors[room]) continue;
            const std::string exception = path.lexically_relative("game").string() + ' ' + above;
            EXPECT_TRUE(exceptions.contains(exception)) << path << " includes " << included << ", which stands above it";
            used.insert(exception);
        }
    }
    for (const std::string& exception : exceptions) EXPECT_TRUE(used.contains(exception)) << exception << " is over";
}
