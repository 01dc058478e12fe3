#include "engine/platform/Resources.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/platform/Files.h"
#include "engine/platform/ResourcePack.h"

namespace Engine {

TEST(Resources, FilesOutsideTheResourceFolderCannotBeRead) {
    const auto folder = std::filesystem::temp_directory_path() / ("resources-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "pack/worlds");
    Files::Write(folder / "pack/worlds/quay.json", "{}");
    Files::Write(folder / "secret.json", "{}");
    ResourcePack pack(folder / "pack");
    const ResourcePack::Scope scope(&pack);
    EXPECT_TRUE(Resources::ReadText("worlds/quay.json"));
    EXPECT_FALSE(Resources::ReadText("worlds/../../secret.json"));
    std::filesystem::remove_all(folder);
}

}  // namespace Engine
