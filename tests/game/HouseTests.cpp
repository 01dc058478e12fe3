#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include <gtest/gtest.h>

// ARCHITECTURE.md lists the rooms of the house from the top down, and who may look up.
TEST(House, IncludesGoDown) {
    std::ifstream architecture("ARCHITECTURE.md");
    std::string line;
    while (std::getline(architecture, line) && line != "```floors") {}
    std::map<std::string, int> floors;
    while (std::getline(architecture, line) && line != "```") {
        floors.emplace(line.substr(0, line.find(' ')), -std::ssize(floors));
    }
    ASSERT_FALSE(floors.empty());

    const auto getRoom = [](const std::filesystem::path& path) {   // "game/popups/messages/PopupDog.h" is in popups
        auto part = path.begin();
        return (*part == "game" ? *++part : *part).stem().string();
    };
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const auto path = std::filesystem::relative(entry, "src");
        const std::string room = getRoom(path);
        ASSERT_TRUE(floors.contains(room)) << path << " stands on no floor of ARCHITECTURE.md";
        std::ifstream source(entry.path());
        while (std::getline(source, line)) {
            if (!line.starts_with("#include \"")) continue;
            const std::string included = line.substr(10, line.rfind('"') - 10);
            const std::string above = getRoom(included);
            EXPECT_LE(floors[above], floors[room]) << path << " includes " << included << ", which stands above it";
        }
    }
}
