#include "services/phone/PermissionService.h"

#include "engine/core/Barrier.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "game/popups/messages/PopupYesNo.h"
#include "services/SealedFile.h"

namespace Services {

using Corvex::AndroidPermissionCallback;

PermissionService::PermissionService() : path(Engine::Files::GetDataFolder() / "permissions.json") {
    Engine::Guard([this] { granted.merge(ReadState<std::set<std::string>>(path)); }, "while reading the permissions");
}

// Asks the player for each permission that they haven't granted yet. `callback` is called once for each permission.
void PermissionService::RequestPermissionAsync(const std::vector<std::string>& permissions, AndroidPermissionCallback callback) {
    for (const std::string& permission : permissions) {
        if (IsPermissionGranted(permission)) {
            callback.onPermissionGranted(permission);
            continue;
        }
        const bool isCamera = permission == Corvex::AndroidPermissionsManager::CAMERA_PERMISSION;
        Corvex::Zuzivaz::YesNoData question;
        question.locaIdHeader = "phone_permission_header";
        question.locaIdText = isCamera ? "phone_permission_camera" : permission;   // there is only a text for the camera
        question.locaIdOption1 = "phone_permission_allow";
        question.locaIdOption2 = "phone_permission_deny";
        Corvex::Zuzivaz::Ask(question, [this, permission, callback](bool isAllowed) {
            if (isAllowed) Grant(permission);
            (isAllowed ? callback.onPermissionGranted : callback.onPermissionDenied)(permission);
        });
    }
}

void PermissionService::Grant(const std::string& permission) {
    granted.insert(permission);
    SaveState(path, Engine::ToJson(granted).dump());
}

}  // namespace Services
