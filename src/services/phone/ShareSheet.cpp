#include "services/phone/ShareSheet.h"

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "services/partners/Reminders.h"

namespace Services {

// Called when the player shares a text or a picture. On a phone, they would choose another app, which gets it. Here, there are no
// other apps. So the text is copied to the clipboard, and the picture to the folder "shared", and the player can use both there.
void ShareSheet::Share(const Message& message) {
    Engine::Platform::SetClipboard(message.text);
    const bool hasPicture = !message.picture.empty();
    if (!hasPicture) return Corvex::Popup::PopupManager::GetInstance().ShowToast(Corvex::Translate("share_copied"));
    const auto folder = Engine::Files::GetDataFolder() / "shared";
    std::filesystem::create_directories(folder);
    const auto copy = folder / message.picture.filename();
    std::filesystem::copy_file(message.picture, copy, std::filesystem::copy_options::overwrite_existing);
    // Shows a notification that says where the picture is.
    ReminderView::Open({.title = message.text, .message = Corvex::Translate("phone_share_picture", copy.string())});
}

}  // namespace Services
