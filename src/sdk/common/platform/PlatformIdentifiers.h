#pragma once

#include <memory>
#include <optional>
#include <string>

#include "sdk/common/Event.h"
#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

enum class DeviceIdType { Unknown, AppleIdfv, AndroidId };
enum class AdvertisingIdType { Unknown, AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId };

// A type and a text, or neither.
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

// Asks the platform, anew each time. By itself it knows nothing.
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

// Asks once, and keeps the answer until somebody says that it may have changed.
class PlatformIdentifiersFactory {
public:
    PlatformIdentifiersFactory(std::shared_ptr<IPlatformIdentifiersNative> nativeIds, std::shared_ptr<IExecutor> executor);

    // The future is done already: its value can be read at once.
    IFuture<PlatformIdentifiers> GetPlatformIdentifiers();
    const DeviceId& GetDeviceId() const { return deviceId; }

    void Refresh();   // of the advertising id; that of the device stays
    Event<> identifiersChanged;

private:
    const std::shared_ptr<IPlatformIdentifiersNative> nativeIds;
    const std::shared_ptr<IExecutor> executor;
    const DeviceId deviceId;
    std::optional<PlatformIdentifiers> identifiers;
};

}  // namespace Vantor::CommonSdk
