#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>

namespace Engine {

// A folder with additional texts, pictures and templates. It has the same structure as `assets`. While a Scope of the
// pack exists, the current thread looks for resources in the pack first, and then in the game's own folders.
class ResourcePack : public std::enable_shared_from_this<ResourcePack> {
public:
    explicit ResourcePack(std::filesystem::path folder)
        : folder(std::move(folder)), files(std::make_shared<const int>()) {}
    ResourcePack(const ResourcePack&) = delete;
    ResourcePack& operator=(const ResourcePack&) = delete;

    const std::filesystem::path& GetFolder() const { return folder; }
    std::optional<std::filesystem::path> Find(const std::string& path) const;

    // Don't delete the pack's files while there are copies of this pointer. Pictures hold a copy, because their files
    // aren't read until the pictures are drawn for the first time. The pack may be destroyed before that.
    const std::shared_ptr<const void>& GetFilesInUse() const { return files; }

    // Other classes can keep what they have read from this pack, for example its templates. Each has its own type T for that.
    // Returns the object of this type, which the first call creates.
    template <class T>
    T& GetTable() {
        auto& table = tables[typeid(T)];
        if (!table) table = std::make_shared<T>(*this);
        return *static_cast<T*>(table.get());
    }

    class Scope {
    public:
        explicit Scope(ResourcePack* pack) : before(std::exchange(current, pack)) {}   // null for the game's own resources only
        ~Scope() { current = before; }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        ResourcePack* before;
    };
    static ResourcePack* GetCurrent() { return current; }

private:
    static thread_local ResourcePack* current;

    std::filesystem::path folder;
    std::shared_ptr<const void> files;
    std::map<std::type_index, std::shared_ptr<void>> tables;
};

}  // namespace Engine
