#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex {
struct NetworkReachabilityChangedEventArgs;
}

namespace Corvex::Zuzivaz {

// Waits for the internet, and closes when it is back.
class PopupNoInternet : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args);
};

}  // namespace Corvex::Zuzivaz
