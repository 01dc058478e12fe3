#include "game/device/AndroidPermissionsManager.h"

#include "game/foundation/hub/MainThreadDispatcher.h"

namespace Corvex {
namespace {

using Answered = std::function<void(const std::string& permission)>;

// Returns a callback that can be called on any thread. It calls `answered` on the main thread.
Answered OnMainThread(Answered answered) {
    return [answered = std::move(answered)](const std::string& permission) {
        if (answered) MainThreadDispatcher::Enqueue([answered, permission] { answered(permission); });
    };
}

}  // namespace

bool AndroidPermissionsManager::IsPermissionGranted(const std::string& permission) {
    return !IPermissionService::instance || IPermissionService::instance->IsPermissionGranted(permission);
}

// Asks the player for permissions, for example to use the camera. Phones without a permission service need no permissions, so all
// of them count as granted.
void AndroidPermissionsManager::RequestPermission(const std::vector<std::string>& permissions, AndroidPermissionCallback callback) {
    const AndroidPermissionCallback mainThreadCallback{OnMainThread(std::move(callback.onPermissionGranted)),
                                                       OnMainThread(std::move(callback.onPermissionDenied))};
    if (IPermissionService::instance) return IPermissionService::instance->RequestPermissionAsync(permissions, mainThreadCallback);
    for (const std::string& permission : permissions) mainThreadCallback.onPermissionGranted(permission);
}

}  // namespace Corvex
