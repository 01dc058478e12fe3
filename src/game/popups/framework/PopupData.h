#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>

namespace Corvex::Zuzivaz {

// The parameters that every popup accepts. Popups with more parameters define a struct derived from this one.
struct PopupDataBase {
    virtual ~PopupDataBase() = default;

    std::string data;                      // parameter from the configuration of automatic popups
    std::function<void()> onClose;         // called after the popup has disappeared
    // Called when the player closes or answers the popup, but not if another popup replaces it.
    std::function<void()> onSeen;
    // Only for PopupYesNo. If this is set, the device's back button calls it instead of pressing the popup's close button.
    std::function<void()> onBackButton;
    std::function<void()> onSilentError;   // called if the popup can't open, and no error message is shown
    // Called if the popup can't open because another popup blocks the game (see OpenFlags::IsUnclearable).
    std::function<void()> onUnopenable;
};

// Holds a PopupDataBase or any struct derived from it. It is created implicitly:
//
//     MessageData data;
//     data.errorType = ErrorType::NoInternetConnection;
//     PopupManager::GetInstance().ShowPopup<PopupMessage>(OpenFlags::None, data);
class PopupData {
public:
    PopupData() = default;
    PopupData(std::nullptr_t) {}
    template <std::derived_from<PopupDataBase> Record>
    PopupData(Record record) : record(std::make_shared<Record>(std::move(record))) {}

    explicit operator bool() const { return record != nullptr; }
    PopupDataBase* operator->() const { return record.get(); }
    // Returns null if the data has a different type.
    template <class Record>
    std::shared_ptr<Record> As() const { return std::dynamic_pointer_cast<Record>(record); }

private:
    std::shared_ptr<PopupDataBase> record;
};

}  // namespace Corvex::Zuzivaz
