#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// Popups that open by themselves are still to come.
class AutoPopupLogic : public Engine::Component {
public:
    void SetPopupConfirmation(const std::string& popupName, const std::string& version, bool confirmed) {}
};

}  // namespace Corvex
