#pragma once

namespace Vantor::CommonSdk {

enum class AnalyticsMarket { Apple, Google, Facebook, Samsung, Amazon, Flexion };

}  // namespace Vantor::CommonSdk
