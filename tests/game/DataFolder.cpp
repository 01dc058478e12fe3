#include <unistd.h>

#include "engine/platform/Files.h"

namespace {

// Each test process has a data folder of its own, so that none meets what another left.
struct DataFolder {
    DataFolder() { Engine::Files::SetDataFolder(path); }
    ~DataFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path path = std::filesystem::temp_directory_path() / ("lantern-harbor-" + std::to_string(getpid()));
} dataFolder;

}  // namespace
