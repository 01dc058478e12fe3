#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class PopupBase;

// A tap takes what the popup shows to its end, as long as nothing lies over it: see Haste.
CommandLibrary::Token OfferHaste(const PopupBase& popup);

}  // namespace Corvex::Zuzivaz
