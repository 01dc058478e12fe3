#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>

namespace Corvex::Zuzivaz {

// What every popup can be opened with. Popups that need more have a record derived from it.
struct PopupDataBase {
    virtual ~PopupDataBase() = default;

    std::string data;                      // what is configured for an automatic popup
    std::function<void()> onClose;         // when it has gone
    std::function<void()> onSeen;          // when he closes or answers it; not if another popup sweeps it away
    std::function<void()> onBackButton;    // in place of its close button
    std::function<void()> onSilentError;   // when it has a reason not to open that needs no words
    std::function<void()> onUnopenable;    // when no popup opens any more, because the game must be updated
};

// Any such record, on its way to the popup:
//
//     MessageData data;
//     data.errorType = ErrorType::NoInternetConnection;
//     PopupManager::GetInstance().ShowPU<PopupMessage>(OpenFlags::None, data);
class PopupData {
public:
    PopupData() = default;
    PopupData(std::nullptr_t) {}
    template <std::derived_from<PopupDataBase> Record>
    PopupData(Record record) : record(std::make_shared<Record>(std::move(record))) {}

    explicit operator bool() const { return record != nullptr; }
    PopupDataBase* operator->() const { return record.get(); }
    template <class Record>
    std::shared_ptr<Record> As() const { return std::dynamic_pointer_cast<Record>(record); }   // none if it is another

private:
    std::shared_ptr<PopupDataBase> record;
};

}  // namespace Corvex::Zuzivaz
