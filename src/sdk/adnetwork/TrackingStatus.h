#pragma once

namespace Vantor::AppleAdNetworkSdk {

enum class TrackingStatus { Unsupported = -1, NotDetermined, Restricted, Denied, Authorized };

}  // namespace Vantor::AppleAdNetworkSdk
