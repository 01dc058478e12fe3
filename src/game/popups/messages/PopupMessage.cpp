#include "game/popups/messages/PopupMessage.h"

#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

REGISTER_COMPONENT(PopupMessage)

namespace {

constexpr float iconMargin = 160;      // space for an icon above the text
constexpr float okButtonSpace = 75;    // below the text; without the button, the text uses it, too

template <class Type>
struct TextKey {
    Type type;
    std::string_view key;
};

constexpr TextKey<ErrorType> errorMessages[] = {
    {ErrorType::FacebookAccountError, "pu_error_fb_double_login"},
    {ErrorType::FacebookConflictGooglePlayAccountError, "pu_error_fb_login_account_conflict_with_gplay"},
    {ErrorType::GooglePlayAccountError, "pu_error_gplay_double_login"},
    {ErrorType::GooglePlayConflictFacebookAccountError, "pu_error_gplay_login_account_conflict_with_fb"},
    {ErrorType::NoInternetConnection, "pu_error_connection"},
    {ErrorType::Unknown, "pu_error_unkown"},
    {ErrorType::InsufficientFunds, "pu_error_insuficientFunds"},
    {ErrorType::UnknownProductMeta, "pu_error_unknownProductMeta"},
    {ErrorType::FBAccountNeeded, "pu_error_fbAccountNeeded"},
    {ErrorType::InsufficientTokens, "pu_error_insufficientTokens"},
    {ErrorType::CameraPermissionMissing, "pu_error_cameraPermissionMissing"},
    {ErrorType::WriteExternalStoragePermissionMissing, "pu_error_writeExternalStoragePermissionMissing"},
    {ErrorType::NoAdAvailable, "pu_error_NoAdAvailable"},
};
constexpr TextKey<PopupMessageType> headerTexts[] = {
    {PopupMessageType::Error, "pu_error_header"},
    {PopupMessageType::Notice, "pu_notice_header"},
};

// Returns the translated text for `type`. If `type` has no text, uses the key `fallback` instead.
template <class Type, std::size_t count>
std::string FindText(const TextKey<Type> (&keys)[count], Type type, std::string_view fallback) {
    const auto found = std::ranges::find(keys, type, &TextKey<Type>::type);
    return Translate(std::string(found == std::end(keys) ? fallback : found->key));
}

}  // namespace

void PopupMessage::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, messageText, okButton, defaultCharacters, tilesetCharacters, notificationIcon, tilesetIcon);
}

void PopupMessage::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(headerText, messageText);
}

// Each type of error has a standard text. Callers can replace it with a text of their own.
void PopupMessage::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<MessageData>(newData);
    if (!data) return;
    messageText->SetText(data->uniqueMessage.empty() ? FindText(errorMessages, data->errorType, "pu_error_unkown")
                                                     : data->uniqueMessage);
    headerText->SetText(data->uniqueHeader.empty() ? FindText(headerTexts, data->messageType, "pu_notice_header")
                                                   : data->uniqueHeader);
    // The message "The store isn't responding" has no OK button, only the one that closes the popup.
    const bool hasOkButton = data->errorType != ErrorType::UnknownProductMeta;
    okButton->SetActive(hasOkButton);
    // A figure looks over the top of the popup: usually the captain, or a collector if the message is about tile sets.
    defaultCharacters->SetActive(data->headerCharsType == HeaderCharactersType::Default);
    tilesetCharacters->SetActive(data->headerCharsType == HeaderCharactersType::Tileset);

    const bool hasIcon = data->notificationIconType != NotificationIconType::None;
    notificationIcon->SetActive(hasIcon);
    tilesetIcon->SetActive(data->notificationIconType == NotificationIconType::TileSets);
    messageText->margins = {0, hasIcon ? iconMargin : 0, 0, hasOkButton ? 0 : -okButtonSpace};
    afterClose = data->afterClose;
}

void PopupMessage::ClosePopup() { Close(afterClose); }

void PopupMessage::OnLeaving() {
    PopupBase::OnLeaving();
    // Call onClose when the closing animation starts. Other popups call it when the animation has ended.
    if (const auto action = std::exchange(onClose, nullptr)) action();
}

// Opens a popup with a message that isn't an error.
PopupBase& ShowNotice(const std::string& text, Popup::OpenFlags flags, const std::string& header) {
    MessageData data;
    data.messageType = PopupMessageType::Notice;
    data.uniqueMessage = text;
    data.uniqueHeader = header;
    return PopupManager::GetInstance().ShowPopup<PopupMessage>(flags, data);
}

PopupBase& ShowError(const std::string& text) {
    MessageData data;
    data.uniqueMessage = text;
    return PopupManager::GetInstance().ShowPopup<PopupMessage>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz
