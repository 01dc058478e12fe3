#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

enum class PopupMessageType { Error, Notice, UpdateNotification };
enum class HeaderCharactersType { Default, Tileset };
enum class NotificationIconType { None, TileSets };

struct MessageData : PopupDataBase {
    PopupMessageType messageType = PopupMessageType::Error;
    HeaderCharactersType headerCharsType = HeaderCharactersType::Default;
    NotificationIconType notificationIconType = NotificationIconType::None;
    ErrorType errorType = ErrorType::None;
    std::string uniqueMessage, uniqueHeader;   // translated texts that replace the standard texts
    std::function<void()> afterClose;
};

// Shows a message, usually an error.
class PopupMessage : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void ClosePopup() override;
    void OnLeaving() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> headerText, messageText;
    Engine::Handle<Engine::SceneObject> okButton;
    Engine::Handle<Engine::SceneObject> defaultCharacters, tilesetCharacters;
    Engine::Handle<Engine::SceneObject> notificationIcon, tilesetIcon;
    std::function<void()> afterClose;
};

// Open a PopupMessage with a translated text.
PopupBase& ShowNotice(const std::string& text, Popup::OpenFlags flags = {}, const std::string& header = {});
PopupBase& ShowError(const std::string& text);

}  // namespace Corvex::Zuzivaz
