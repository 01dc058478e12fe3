#include "services/phone/ShareSheet.h"

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "services/partners/Reminders.h"

namespace Services {

// Copies the text to the clipboard. A picture is copied to the folder "shared", and a notification says where the player finds it.
void ShareSheet::Share(const Message& message) {
    Engine::Platform::SetClipboard(message.text);
    if (message.picture.empty()) return Corvex::Popup::PopupManager::GetInstance().ShowToast(Corvex::Translate("share_copied"));
    const auto folder = Engine::Files::GetDataFolder() / "shared";
    std::filesystem::create_directories(folder);
    const auto copy = folder / message.picture.filename();
    std::filesystem::copy_file(message.picture, copy, std::filesystem::copy_options::overwrite_existing);
    ReminderView::Open({.title = message.text, .message = Corvex::Translate("phone_share_picture", copy.string())});
}

}  // namespace Services
