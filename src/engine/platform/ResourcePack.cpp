#include "engine/platform/ResourcePack.h"

namespace Engine {

thread_local ResourcePack* ResourcePack::current = nullptr;

std::optional<std::filesystem::path> ResourcePack::Find(const std::string& path) const {
    std::error_code error;
    if (std::filesystem::is_regular_file(folder / path, error)) return folder / path;
    return std::nullopt;
}

}  // namespace Engine
