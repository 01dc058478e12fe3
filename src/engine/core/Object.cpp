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

// From now on, all handles to the object are null, because the generation of its slot has changed.
void Object::MarkDestroyed() {
    if (isDestroyed) return;
    isDestroyed = true;
    if (slot == noSlot) return;
    ++Life::generations[slot];
    const bool hasOverflowed = Life::generations[slot] == 0;
    // Generations start at 1, so no handle has generation 0. After an overflow, the slot keeps it, and isn't used again. Otherwise,
    // old handles could seem valid.
    if (!hasOverflowed) Life::freeSlots.push_back(slot);
}

// Notes the slot of an object and the slot's generation. That is a number which changes when the object is destroyed, so that
// handles notice it. Objects get a slot when this is called for the first time.
Life::Life(const Object& object) {
    if (object.isDestroyed) return;
    if (object.slot == noSlot) {
        if (freeSlots.empty()) {
            object.slot = static_cast<std::uint32_t>(generations.size());
            generations.push_back(1);
        } else {
            object.slot = freeSlots.back();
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
