#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>

namespace Engine {

// A folder of further resources, laid out as assets is. While a Scope of it lives, everything that the thread reads by
// name is looked for here first, and then among the game's own: texts, pictures and templates alike.
class ResourcePack : public std::enable_shared_from_this<ResourcePack> {
public:
    explicit ResourcePack(std::filesystem::path folder)
        : folder(std::move(folder)), files(std::make_shared<const int>()) {}
    ResourcePack(const ResourcePack&) = delete;
    ResourcePack& operator=(const ResourcePack&) = delete;

    const std::filesystem::path& GetFolder() const { return folder; }
    std::optional<std::filesystem::path> Find(const std::string& path) const;

    // Pictures are read when they are first drawn, maybe long after the pack itself is gone. Its files may be deleted once
    // nobody holds this any more.
    const std::shared_ptr<const void>& GetFilesInUse() const { return files; }

    // What the engine has read of it, made at the first question: a T that is constructed from the pack.
    template <class T>
    T& GetTable() {
        auto& table = tables[typeid(T)];
        if (!table) table = std::make_shared<T>(*this);
        return *static_cast<T*>(table.get());
    }

    class Scope {
    public:
        explicit Scope(ResourcePack* pack) : before(std::exchange(current, pack)) {}   // none: the game's own alone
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
