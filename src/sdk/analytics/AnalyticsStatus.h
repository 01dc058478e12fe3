#pragma once

#include <optional>

#include "engine/core/Event.h"

namespace Vantor::AnalyticsSdk {

enum class AnalyticsStatusNetwork { Unknown, Up, Down };
enum class AnalyticsStatusStorage { Full, Available };
enum class AnalyticsStatusMemory { Full, Available };
enum class AnalyticsStatusSession { Initial, Changed };
enum class AnalyticsStatusType { Network, Storage, Memory, Session };

// Tells whether events can currently be sent and stored.
class AnalyticsStatus {
public:
    Engine::Event<AnalyticsStatusType> changed;

    AnalyticsStatusNetwork GetNetwork() const { return network; }
    AnalyticsStatusStorage GetStorage() const { return storage; }
    AnalyticsStatusMemory GetMemory() const { return memory; }
    std::optional<AnalyticsStatusSession> GetSession() const { return session; }   // empty before the first session

    void SetNetwork(AnalyticsStatusNetwork value) { Set(network, value, AnalyticsStatusType::Network); }
    void SetStorage(AnalyticsStatusStorage value) { Set(storage, value, AnalyticsStatusType::Storage); }
    void SetMemory(AnalyticsStatusMemory value) { Set(memory, value, AnalyticsStatusType::Memory); }
    void BeginSession() {   // raises `changed` for each new session
        session = session ? AnalyticsStatusSession::Changed : AnalyticsStatusSession::Initial;
        changed(AnalyticsStatusType::Session);
    }

private:
    template <class T>
    void Set(T& field, T value, AnalyticsStatusType type) {
        if (std::exchange(field, value) != value) changed(type);
    }

    AnalyticsStatusNetwork network = AnalyticsStatusNetwork::Up;
    AnalyticsStatusStorage storage = AnalyticsStatusStorage::Available;
    AnalyticsStatusMemory memory = AnalyticsStatusMemory::Available;
    std::optional<AnalyticsStatusSession> session;
};

}  // namespace Vantor::AnalyticsSdk
