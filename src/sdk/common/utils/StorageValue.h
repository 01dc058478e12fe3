#pragma once

#include <cmath>
#include <cstdint>

namespace Vantor::CommonSdk {

enum class DecimalStorageUnits { B, KB, MB, GB, TB };
enum class BinaryStorageUnits { B, KiB, MiB, GiB, TiB };

// A number of bytes, and the unit in which it is displayed.
template <class Units, int step>
struct StorageValue {
    std::uint64_t bytes = 0;
    Units units = Units::B;

    double As(Units unit) const { return static_cast<double>(bytes) / std::pow(step, static_cast<int>(unit)); }
    double GetValue() const { return As(units); }
    void SetValue(double value) {   // negative values wrap around
        const double whole = value * std::pow(step, static_cast<int>(units));
        bytes = whole < 0 ? static_cast<std::uint64_t>(static_cast<std::int64_t>(whole)) : static_cast<std::uint64_t>(whole);
    }

    template <class Fields>
    void Describe(Fields&& fields) {
        fields("UnsignedBytes", bytes);
        fields("Units", units);
    }
};

using DecimalStorageValue = StorageValue<DecimalStorageUnits, 1000>;
using BinaryStorageValue = StorageValue<BinaryStorageUnits, 1024>;

}  // namespace Vantor::CommonSdk
