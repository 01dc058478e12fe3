#pragma once

#include <any>
#include <deque>

#include "engine/core/JsonRecord.h"
#include "sdk/common/collections/FileSystemStorageDictionary.h"

namespace Vantor::CommonSdk {

// A first-in, first-out queue that is still there after a restart.
template <class T>
class IQueue {
public:
    virtual ~IQueue() = default;

    virtual void Enqueue(T item) = 0;
    virtual std::optional<T> Dequeue() = 0;
    virtual std::optional<T> Peek() = 0;
    virtual void Clear() = 0;
};

// Stores all items as a JSON list in one entry of a storage dictionary.
template <class T>
class StorageQueue : public IQueue<T> {
public:
    StorageQueue(std::shared_ptr<FileSystemStorageDictionary> storage, std::string queueId)
        : storage(std::move(storage)), queueId(std::move(queueId)) {}

    void Enqueue(T item) override {
        auto items = Read();
        items.push_back(std::move(item));
        Write(items);
    }
    std::optional<T> Dequeue() override {
        auto items = Read();
        if (items.empty()) return std::nullopt;
        T first = std::move(items.front());
        items.pop_front();
        Write(items);
        return first;
    }
    std::optional<T> Peek() override {
        const auto items = Read();
        return items.empty() ? std::nullopt : std::optional(items.front());
    }
    void Clear() override { storage->Remove(queueId); }

private:
    std::deque<T> Read() const {
        const auto text = storage->Get(queueId);
        return text ? Engine::FromJson<std::deque<T>>(Engine::Json::parse(*text)) : std::deque<T>();
    }
    void Write(const std::deque<T>& items) { storage->Set(queueId, Engine::ToJson(items).dump()); }

    const std::shared_ptr<FileSystemStorageDictionary> storage;
    const std::string queueId;
};

// Returns queues by name. The same name always gives the same queue.
class StorageQueueCache {
public:
    explicit StorageQueueCache(const FileSystemStorageDictionaryFactory& factory)
        : storage(factory.Create("Vantor.CommonSdk.Collections.StorageQueueCache")) {}

    // Returns the queue with this name, and creates it on first use. Returns null if it was first requested with another item type.
    template <class T>
    std::shared_ptr<IQueue<T>> Get(const std::string& queueId) {
        std::any& queue = queues[queueId];
        if (!queue.has_value()) queue = std::shared_ptr<IQueue<T>>(std::make_shared<StorageQueue<T>>(storage, queueId));
        const auto* typed = std::any_cast<std::shared_ptr<IQueue<T>>>(&queue);
        return typed ? *typed : nullptr;
    }

private:
    const std::shared_ptr<FileSystemStorageDictionary> storage;
    std::map<std::string, std::any> queues;
};

}  // namespace Vantor::CommonSdk
