#include "sdk/common/platform/PlatformIdentifiers.h"

#include "engine/platform/Platform.h"
#include "sdk/common/executor/ExecutorExtensions.h"

namespace Vantor::CommonSdk {

DeviceId GooglePlatformIdentifiersNative::GetDeviceId() {
    return {DeviceIdType::AndroidId, Engine::Platform::GetDeviceId()};
}

AdvertisingId GooglePlatformIdentifiersNative::GetAdvertisingId() {
    return {AdvertisingIdType::GoogleAdvertisingId, Engine::Platform::GetAdvertisingId().value_or("")};
}

PlatformIdentifiersFactory::PlatformIdentifiersFactory(std::shared_ptr<IPlatformIdentifiersNative> native,
                                                       std::shared_ptr<IExecutor> executor)
    : nativeIds(std::move(native)), executor(std::move(executor)), deviceId(nativeIds->GetDeviceId()) {}

IFuture<PlatformIdentifiers> PlatformIdentifiersFactory::GetPlatformIdentifiers() {
    if (!identifiers) identifiers = {deviceId, nativeIds->GetAdvertisingId()};
    return ExecutorExtensions::CompletedFuture(*executor, *identifiers);
}

void PlatformIdentifiersFactory::Refresh() {
    identifiers.reset();
    identifiersChanged();
}

}  // namespace Vantor::CommonSdk
