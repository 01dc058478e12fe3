#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include <gtest/gtest.h>

// ARCHITECTURE.md lists all folders. A folder may only include headers of its own and of folders further down in the list.
TEST(Architecture, FoldersOnlyIncludeFoldersBelowThem) {
    std::ifstream architecture("ARCHITECTURE.md");
    std::string line;
    while (std::getline(architecture, line) && line != "```folders") {}
    std::map<std::string, int> heights;   // by folder; 0 for the first folder in the list, -1 for the next one, and so on
    while (std::getline(architecture, line) && line != "```") {
        heights.emplace(line.substr(0, line.find(' ')), -std::ssize(heights));
    }
    ASSERT_FALSE(heights.empty()) << "found no list of folders in ARCHITECTURE.md";

    const auto getFolder = [](const std::filesystem::path& path) {   // "popups" for "game/popups/messages/PopupDog.h"
        auto part = path.begin();
        return (*part == "game" ? *++part : *part).stem().string();
    };
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const auto path = std::filesystem::relative(entry, "src");
        const std::string ownFolder = getFolder(path);
        ASSERT_TRUE(heights.contains(ownFolder)) << path << " belongs to no folder in the list in ARCHITECTURE.md";
        std::ifstream source(entry.path());
        while (std::getline(source, line)) {
            if (!line.starts_with("#include \"")) continue;
            const std::string included = line.substr(10, line.rfind('"') - 10);
            const std::string includedFolder = getFolder(included);
            EXPECT_LE(heights[includedFolder], heights[ownFolder]) << path << " includes " << included << ", which is above it";
        }
    }
}
