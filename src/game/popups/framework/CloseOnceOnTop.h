#pragma once

namespace Corvex::Zuzivaz {

class PopupBase;

// For a popup that ends by itself, while another may still lie above it.
void CloseOnceOnTop(PopupBase& popup);

}  // namespace Corvex::Zuzivaz
