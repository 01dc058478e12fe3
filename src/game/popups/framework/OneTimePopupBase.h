#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// A popup that a player sees once. What makes it the same one again is its UniqueId.
class OneTimePopupBase : public PopupBase {
public:
    virtual void GenerateUniqueId(const PopupData& data) = 0;   // from what it is opened with
    const std::string& GetUniqueId() const { return uniqueId; }

    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ClosePU() override;

protected:
    static constexpr std::string_view separator = "_";   // between the parts of the id

    std::string uniqueId;
};

}  // namespace Corvex::Zuzivaz
