#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Random.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/extensions/SerializableDictionary.h"

namespace Corvex {

// Chooses a random value of an enumeration. The chance of each value is proportional to its weight. At
// first, only the first value has a weight. Unused.
template <class T>
class WeightDictionary {
    using Assert = Assertions::Assert;

public:
    SerializableDictionary<T, float> weights;

    WeightDictionary() { Reset(); }

    void Reset() {
        for (auto& [value, name] : Engine::GetEnumNames<T>()) weights[value] = 0;
        weights[Engine::GetEnumNames<T>().begin()->first] = 1;
    }

    SerializableDictionary<T, float> GetProbabilities() const {
        SerializableDictionary<T, float> shares;
        for (auto& [value, weight] : weights) shares[value] = weight / GetTotal();
        return shares;
    }

    bool HasExclusiveType() const { return std::ranges::count_if(weights, HasWeight) == 1; }
    // Returns the only value that can be chosen, because all others have the weight 0.
    T GetExclusiveType() const {
        Assert::IsTrue(HasExclusiveType(), "No exclusive type!");   // only logs an error
        const auto found = std::ranges::find_if(weights, HasWeight);
        if (found == weights.end()) throw std::logic_error("no value has any weight");
        return found->first;
    }

    // Returns a random value. `draw` is a random number from 0 to 1.
    T GetRandomizedType(float draw = Engine::Random::Value()) const {
        const float limit = GetTotal() * draw;
        float sum = 0;
        for (auto& [value, weight] : weights) {
            sum += weight;
            if (sum > limit) return value;
        }
        Assert::IsTrue(false, "No type found!");   // `draw` is exactly 1, which is very rare, or no value has a weight
        return T();
    }

private:
    static bool HasWeight(const std::pair<T, float>& entry) { return entry.second > 0; }
    float GetTotal() const {
        float total = 0;
        for (auto& [value, weight] : weights) total += weight;
        return total;
    }
};

}  // namespace Corvex
