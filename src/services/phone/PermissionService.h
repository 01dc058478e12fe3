#pragma once

#include <set>

#include "game/device/AndroidPermissionsManager.h"

namespace Services {

// Asks the player for permissions in a popup of the game. Saves the granted permissions to permissions.json in the data
// folder.
class PermissionService : public Corvex::IPermissionService {
public:
    PermissionService();

    bool IsPermissionGranted(const std::string& permission) const override { return granted.contains(permission); }
    void RequestPermissionAsync(const std::vector<std::string>& permissions, Corvex::AndroidPermissionCallback callback) override;

private:
    void Grant(const std::string& permission);

    std::filesystem::path path;
    std::set<std::string> granted{Corvex::AndroidPermissionsManager::NOTIFICATIONS_PERMISSION};   // always granted
};

}  // namespace Services
