#pragma once

#include <set>

#include "game/device/AndroidPermissionsManager.h"

namespace Services {

// Asks in the phone's place. What the player has allowed lies in permissions.json of the data folder.
class PermissionService : public Corvex::IPermissionService {
public:
    PermissionService();

    bool IsPermissionGranted(const std::string& permission) const override { return granted.contains(permission); }
    void RequestPermissionAsync(const std::vector<std::string>& permissions, Corvex::AndroidPermissionCallback callback) override;

private:
    void Grant(const std::string& permission);

    std::filesystem::path path;
    std::set<std::string> granted{Corvex::AndroidPermissionsManager::NOTIFICATIONS_PERMISSION};   // which this phone always gives
};

}  // namespace Services
