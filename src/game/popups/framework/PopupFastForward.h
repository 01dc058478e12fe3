#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class PopupBase;

// While the token is held, a tap fast-forwards the popup's animation (see FastForward). Taps have no effect while another
// popup or a spinner covers this popup.
CommandLibrary::Token OfferFastForward(const PopupBase& popup);

}  // namespace Corvex::Zuzivaz
