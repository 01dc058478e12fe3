#include "engine/core/Object.h"

#include "engine/core/Log.h"

namespace Engine {

std::vector<std::uint32_t> Life::generations;
std::vector<std::uint32_t> Life::freeSlots;

// Objects have no slot in `Life` until the first Handle to them is created. Only the main thread may create handles,
// because `Life` isn't thread-safe. Other threads can create and delete objects without handles, for example to load
// levels.
constexpr std::uint32_t noSlot = UINT32_MAX;

Object::Object() : slot(noSlot) {}

Object::~Object() { MarkDestroyed(); }

void Object::MarkDestroyed() {
    if (isDestroyed) return;
    isDestroyed = true;
    if (slot == noSlot) return;
    if (++Life::generations[slot] != 0)
        Life::freeSlots.push_back(slot);  // a slot is never reused after its generation has overflowed
}

Life::Life(const Object& object) {
    if (object.isDestroyed) return;
    if (object.slot == noSlot) {
        auto& taken = const_cast<Object&>(object).slot;
        if (freeSlots.empty()) {
            taken = static_cast<std::uint32_t>(generations.size());
            generations.push_back(1);
        } else {
            taken = freeSlots.back();
            freeSlots.pop_back();
        }
    }
    slot = object.slot;
    generation = generations[slot];
}

void ThrowMissingReference(const std::type_info& type) {
    throw MissingReferenceError("a reference to " + DemangleTypeName(type) + " is missing or its object was destroyed");
}

}  // namespace Engine
