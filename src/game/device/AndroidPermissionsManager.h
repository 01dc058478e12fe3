#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Corvex {

// For each requested permission, one of these functions is called.
struct AndroidPermissionCallback {
    std::function<void(const std::string& permission)> onPermissionGranted, onPermissionDenied;
};

// The phone's own permission service. It asks the player, and saves the answers.
class IPermissionService {
public:
    virtual ~IPermissionService() = default;
    virtual bool IsPermissionGranted(const std::string& permission) const = 0;
    virtual void RequestPermissionAsync(const std::vector<std::string>& permissions, AndroidPermissionCallback callback) = 0;

    static inline std::shared_ptr<IPermissionService> instance;   // null if no permissions are necessary
};

// Permissions that the player must grant. The callbacks are called in a later frame.
class AndroidPermissionsManager {
public:
    static constexpr const char* CAMERA_PERMISSION = "android.permission.CAMERA";
    static constexpr const char* NOTIFICATIONS_PERMISSION = "android.permission.POST_NOTIFICATIONS";
    static constexpr const char* WRITE_EXTERNAL_STORAGE_PERMISSION = "android.permission.WRITE_EXTERNAL_STORAGE";

    static bool IsPermissionGranted(const std::string& permission);
    static void RequestPermission(const std::vector<std::string>& permissions, AndroidPermissionCallback callback);
};

}  // namespace Corvex
