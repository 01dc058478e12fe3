#pragma once

#include <unistd.h>

#include <filesystem>

#include <fmt/format.h>

namespace Vantor::CommonSdk {

// A temporary folder that is deleted together with this object.
struct Folder {
    Folder() { std::filesystem::create_directories(path); }
    ~Folder() { std::filesystem::remove_all(path); }

    int CountFiles() const {
        int count = 0;
        for (auto& entry : std::filesystem::recursive_directory_iterator(path)) count += entry.is_regular_file();
        return count;
    }

    const std::filesystem::path path = std::filesystem::temp_directory_path() / fmt::format("sdk-test-{}", getpid());
};

}  // namespace Vantor::CommonSdk
