#include "services/phone/ShareSheet.h"

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "services/partners/Reminders.h"

namespace Services {

void ShareSheet::Share(const Message& message) {
    Engine::Platform::SetClipboard(message.text);
    if (message.picture.empty()) return Corvex::Popup::PopupManager::GetInstance().ShowToast(Corvex::Translate("share_copied"));
    const auto folder = Engine::Files::GetDataFolder() / "shared";
    std::filesystem::create_directories(folder);
    const auto kept = folder / message.picture.filename();
    std::filesystem::copy_file(message.picture, kept, std::filesystem::copy_options::overwrite_existing);
    ReminderView::Open({.title = message.text, .message = Corvex::Translate("phone_share_picture", kept.string())});
}

}  // namespace Services
