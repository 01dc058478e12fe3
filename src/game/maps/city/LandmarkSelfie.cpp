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

// Opens the popup in which the player takes a selfie in front of a landmark. Bushes move in and cover the screen, the popup opens
// behind them, and they move out again.
CommandEnumerator Open(Zuzivaz::SelfieData data) {
    const Zuzivaz::ButtonHold buttonsBlocked;   // a second tap would open the camera twice
    PopupManager& popups = PopupManager::GetInstance();
    const CommandLibrary::Token sceneChange = popups.BeginSceneChange();   // removes the bushes after errors
    co_yield popups.WaitForTransitionIn(Popup::TransitionType::Bushes);
    popups.ShowPopup<Zuzivaz::PopupSelfie>(OpenFlags::None, data);
    // Popups are usually drawn above the bushes. Here, the bushes must be above the popup, and uncover it when they move out. So
    // the camera that draws popups also has to draw the bushes. It was off until now, and needs a frame to start.
    co_yield Commands::WaitForFrames(1);
    popups.SetTransitionOverPopups(/*isOverPopups=*/true);
    co_yield popups.WaitForTransitionOut();
    popups.SetTransitionOverPopups(/*isOverPopups=*/false);
}

// Returns the Android permissions that the game needs for selfies in front of a landmark. The camera always needs one.
std::vector<std::string> GetPermissions() {
    std::vector<std::string> permissions = {AndroidPermissionsManager::CAMERA_PERMISSION};
    // Players share their selfies with other apps. Up to Android 6, these apps only find pictures in the phone's shared storage,
    // and the game needs a permission to write there.
    constexpr int android6 = 23;   // the system level of this version
    const bool usesSharedStorage = DataFramework::Get<DeviceCapabilities>()->systemLevel <= android6;
    if (usesSharedStorage) permissions.push_back(AndroidPermissionsManager::WRITE_EXTERNAL_STORAGE_PERMISSION);
    return permissions;
}

void ShowMissingPermission(const std::string& permission) {
    using enum Zuzivaz::ErrorType;
    const bool isCamera = permission == AndroidPermissionsManager::CAMERA_PERMISSION;
    Zuzivaz::MessageData message;
    message.errorType = isCamera ? CameraPermissionMissing : WriteExternalStoragePermissionMissing;
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, message);
}

// Asks the player for permissions of the system. Calls granted() if they grant all of them. Otherwise tells them what is missing.
void Request(const std::vector<std::string>& permissions, std::function<void()> granted) {
    const auto missingCount = std::make_shared<std::size_t>(permissions.size());
    const auto wasDenied = std::make_shared<bool>(false);
    const auto onGranted = [=](const std::string&) {
        --*missingCount;
        if (*missingCount == 0) granted();
    };
    const auto onDenied = [=](const std::string& permission) {
        if (*wasDenied) return;   // one message is enough if the player denies both permissions
        *wasDenied = true;
        ShowMissingPermission(permission);
    };
    AndroidPermissionsManager::RequestPermission(permissions, {onGranted, onDenied});
}

}  // namespace

// Opens the camera for a selfie in front of a landmark. If the game still needs a permission, tells the player so
// before the system asks.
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
