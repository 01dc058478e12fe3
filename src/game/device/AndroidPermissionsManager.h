#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Corvex {

// Hears of each permission that was asked for.
struct AndroidPermissionCallback {
    std::function<void(const std::string& permission)> onPermissionGranted, onPermissionDenied;
};

// The phone's side: it remembers what its owner has allowed, and asks him.
class IPermissionService {
public:
    virtual ~IPermissionService() = default;
    virtual bool IsPermissionGranted(const std::string& permission) const = 0;
    virtual void RequestPermissionAsync(const std::vector<std::string>& permissions, AndroidPermissionCallback callback) = 0;

    static inline std::shared_ptr<IPermissionService> instance;   // none where nothing is forbidden
};

// What the phone lets the game do only if its owner agrees. The answers come in a later frame.
class AndroidPermissionsManager {
public:
    static constexpr const char* CAMERA_PERMISSION = "android.permission.CAMERA";
    static constexpr const char* NOTIFICATIONS_PERMISSION = "android.permission.POST_NOTIFICATIONS";
    static constexpr const char* WRITE_EXTERNAL_STORAGE_PERMISSION = "android.permission.WRITE_EXTERNAL_STORAGE";

    static bool IsPermissionGranted(const std::string& permission);
    static void RequestPermission(const std::vector<std::string>& permissions, AndroidPermissionCallback callback);
};

}  // namespace Corvex
