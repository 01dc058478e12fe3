#pragma once

#include <memory>
#include <optional>
#include <string>

#include "sdk/common/Event.h"
#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

enum class DeviceIdType { Unknown, AppleIdfv, AndroidId };
enum class AdvertisingIdType { Unknown, AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId };

// An id and its type. Either both are known, or neither is.
template <class Type>
class PlatformId {
public:
    PlatformId() = default;
    PlatformId(Type type, const std::string& id) {
        if (type == Type::Unknown || id.empty()) return;
        this->type = type;
        this->id = id;
    }

    Type GetType() const { return type; }
    const std::optional<std::string>& GetId() const { return id; }
    bool operator==(const PlatformId&) const = default;

private:
    Type type = Type::Unknown;
    std::optional<std::string> id;
};
using DeviceId = PlatformId<DeviceIdType>;
using AdvertisingId = PlatformId<AdvertisingIdType>;

struct PlatformIdentifiers {
    DeviceId deviceId;
    AdvertisingId advertisingId;   // unknown if the player limits ad tracking
};

// Asks the platform for its ids. This base class returns unknown ids.
class IPlatformIdentifiersNative {
public:
    virtual ~IPlatformIdentifiersNative() = default;

    virtual DeviceId GetDeviceId() { return {}; }
    virtual AdvertisingId GetAdvertisingId() { return {}; }
};

class GooglePlatformIdentifiersNative : public IPlatformIdentifiersNative {
public:
    DeviceId GetDeviceId() override;
    AdvertisingId GetAdvertisingId() override;
};

// Asks the platform once, and caches the ids until Refresh() is called.
class PlatformIdentifiersFactory {
public:
    PlatformIdentifiersFactory(std::shared_ptr<IPlatformIdentifiersNative> nativeIds, std::shared_ptr<IExecutor> executor);

    // Returns a future that is already done.
    IFuture<PlatformIdentifiers> GetPlatformIdentifiers();
    const DeviceId& GetDeviceId() const { return deviceId; }

    void Refresh();   // drops the cached advertising id; the device id never changes
    Event<> identifiersChanged;

private:
    const std::shared_ptr<IPlatformIdentifiersNative> nativeIds;
    const std::shared_ptr<IExecutor> executor;
    const DeviceId deviceId;
    std::optional<PlatformIdentifiers> identifiers;
};

}  // namespace Vantor::CommonSdk
