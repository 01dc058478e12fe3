#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Base class of popups that are shown to each player only once. A popup with the same class but a
// different unique ID counts as a new popup. Unused.
class OneTimePopupBase : public PopupBase {
public:
    // Sets uniqueId from the data with which the popup opens.
    virtual void GenerateUniqueId(const PopupData& data) = 0;
    const std::string& GetUniqueId() const { return uniqueId; }

    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ClosePopup() override;

protected:
    static constexpr std::string_view separator = "_";   // separates the parts of uniqueId

    std::string uniqueId;
};

}  // namespace Corvex::Zuzivaz
