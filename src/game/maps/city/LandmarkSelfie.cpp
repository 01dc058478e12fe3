#include "game/maps/city/LandmarkSelfie.h"

#include <algorithm>

#include "game/device/AndroidPermissionsManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/DeviceCapabilities.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/social/friends/PopupSelfie.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

namespace {

CommandEnumerator Open(Zuzivaz::SelfieData data) {
    const Zuzivaz::ButtonHold taps;   // blocks a second tap, which would open the camera twice
    PopupManager& popups = PopupManager::GetInstance();
    const CommandLibrary::Token transition = popups.HoldTransition();
    co_yield popups.WaitForTransitionIn(Popup::TransitionType::Bushes);
    popups.ShowPU<Zuzivaz::PopupSelfie>(OpenFlags::None, data);
    co_yield Commands::WaitForFrames(1);
    popups.SetPlaneLayerToPu(true);
    co_yield popups.WaitForTransitionOut();
    popups.SetPlaneLayerToPu(false);
}

std::vector<std::string> GetPermissions() {
    // Up to this system level, which is Android 6, other apps only find selfies in the shared storage.
    constexpr int lastLevelWithSharedStorage = 23;
    std::vector<std::string> permissions = {AndroidPermissionsManager::CAMERA_PERMISSION};
    if (DataFramework::Get<DeviceCapabilities>()->systemLevel <= lastLevelWithSharedStorage) {
        permissions.push_back(AndroidPermissionsManager::WRITE_EXTERNAL_STORAGE_PERMISSION);
    }
    return permissions;
}

void ShowMissingPermission(const std::string& permission) {
    using enum Zuzivaz::ErrorType;
    const bool isCamera = permission == AndroidPermissionsManager::CAMERA_PERMISSION;
    Zuzivaz::MessageData message;
    message.errorType = isCamera ? CameraPermissionMissing : WriteExternalStoragePermissionMissing;
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupMessage>(OpenFlags::None, message);
}

void Request(const std::vector<std::string>& permissions, std::function<void()> granted) {
    const auto missing = std::make_shared<std::size_t>(permissions.size());
    const auto isDenied = std::make_shared<bool>(false);
    const auto count = [=](const std::string&) {
        if (--*missing == 0) granted();
    };
    const auto tellOnce = [=](const std::string& permission) {
        if (!std::exchange(*isDenied, true)) ShowMissingPermission(permission);
    };
    AndroidPermissionsManager::RequestPermission(permissions, {count, tellOnce});
}

}  // namespace

void LandmarkSelfie::Begin(const Engine::SpriteRef& landmark) {
    Zuzivaz::SelfieData data;
    data.landmark = landmark;
    const auto open = [data] { Commands::RunOn(Open(data), PopupManager::GetInstance()); };
    const auto permissions = GetPermissions();
    if (std::ranges::all_of(permissions, AndroidPermissionsManager::IsPermissionGranted)) return open();
    Zuzivaz::Ask("pu_selfie_yesNoHeader", "pu_selfie_yesNoText", [=](bool isYes) {
        if (isYes) Request(permissions, open);
    });
}

}  // namespace Corvex
