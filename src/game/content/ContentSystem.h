#pragma once

#include <set>

#include "game/content/ContentCatalog.h"
#include "game/content/ContentHandle.h"

namespace Engine {
class SceneObject;
}

namespace Corvex {

// Finds content by its address, and makes of it what its type says. Each operation ends in a later frame.
class ContentSystem {
public:
    using Addresses = std::set<std::string>;

    ContentHandle Initialize();
    const ContentCatalog& GetCatalog() const { return catalog; }
    bool HasKey(const std::string& key) const { return catalog.entries.contains(key); }

    ContentHandle Load(const std::string& address);          // a std::shared_ptr<const T>
    ContentHandle Instantiate(const std::string& address);   // a Handle<SceneObject>
    void Release(const ContentHandle& handle);               // destroys an instance
    static const Engine::SceneObject* GetInstance(const ContentHandle& handle);   // none once it was destroyed
    static bool HasLostInstance(const ContentHandle& handle);

    ContentHandle GetDownloadSize(const Addresses& keys);    // a std::int64_t, in bytes
    ContentHandle Download(const Addresses& keys);
    ContentHandle ClearCache(const Addresses& keys);

    void Step();   // each frame

private:
    using Operation = ContentHandle::Operation;
    using Work = std::function<std::any()>;

    ContentHandle Begin(Work work);
    static void Complete(const std::shared_ptr<Operation>& operation);

    ContentCatalog catalog;
    struct Waiting {
        std::shared_ptr<Operation> operation;
        Work work;
    };
    std::vector<Waiting> waiting;
};

}  // namespace Corvex
