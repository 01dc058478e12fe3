#include "game/content/ContentSystem.h"

#include "engine/core/Barrier.h"
#include "engine/scene/SceneObject.h"
#include "game/content/ContentTypes.h"

namespace Corvex {

using Engine::Handle;
using Engine::SceneObject;

ContentHandle ContentSystem::Begin(Work work) {
    auto operation = std::make_shared<Operation>();
    waiting.push_back({operation, std::move(work)});
    return ContentHandle(std::move(operation));
}

void ContentSystem::Complete(const std::shared_ptr<Operation>& operation) {
    for (const auto& call : std::exchange(operation->completed, {})) {
        Engine::Guard([&] { call(ContentHandle(operation)); }, "in a callback of content");
    }
}

void ContentSystem::Step() {
    for (const Waiting& each : std::exchange(waiting, {})) {
        if (each.operation->isReleased) continue;
        try {
            each.operation->result = each.work();
            each.operation->status = ContentStatus::Succeeded;
        } catch (const std::exception& error) {
            each.operation->error = error.what();
            each.operation->status = ContentStatus::Failed;
            Engine::Log::Error("content can't be loaded: {}", error.what());
        }
        Complete(each.operation);
    }
}

ContentHandle ContentSystem::Initialize() {
    return Begin([this] {
        catalog = ContentCatalog::ListOwnFiles();
        return std::any();
    });
}

ContentHandle ContentSystem::Load(const std::string& address) {
    return Begin([this, address] {
        const auto entry = catalog.entries.find(address);
        if (entry == catalog.entries.end()) throw std::runtime_error("no address " + address);
        return LoadContent(entry->second);
    });
}

ContentHandle ContentSystem::Instantiate(const std::string& address) {
    return Begin([this, address] {
        const auto entry = catalog.entries.find(address);
        if (entry == catalog.entries.end()) throw std::runtime_error("no address " + address);
        const auto original = std::any_cast<std::shared_ptr<const SceneObject>>(LoadContent(entry->second));
        return std::any(Handle(SceneObject::Instantiate(*original)));
    });
}

void ContentSystem::Release(const ContentHandle& handle) {
    if (!handle.IsValid()) return;
    handle.operation->isReleased = true;
    const auto* instance = std::any_cast<Handle<SceneObject>>(&handle.operation->result);
    if (instance && *instance) (*instance)->Destroy();
    handle.operation->result.reset();
    Complete(handle.operation);
}

const SceneObject* ContentSystem::GetInstance(const ContentHandle& handle) {
    const auto* instance = handle.operation ? std::any_cast<Handle<SceneObject>>(&handle.operation->result) : nullptr;
    return instance ? instance->Get() : nullptr;
}

bool ContentSystem::HasLostInstance(const ContentHandle& handle) {
    return handle.HasSucceeded() && std::any_cast<Handle<SceneObject>>(&handle.operation->result) && !GetInstance(handle);
}

ContentHandle ContentSystem::GetDownloadSize(const Addresses&) {
    return Begin([] { return std::any(std::int64_t(0)); });
}

ContentHandle ContentSystem::Download(const Addresses&) {
    return Begin([] { return std::any(); });
}

ContentHandle ContentSystem::ClearCache(const Addresses&) {
    return Begin([] { return std::any(); });
}

}  // namespace Corvex
