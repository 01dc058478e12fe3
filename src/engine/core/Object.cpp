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

// Called when an object is destroyed. From now on, all handles to the object are null. To notice this, each handle knows a number,
// the generation. There is a list of the current generations, in which each object has a slot. A handle is only valid as long as
// both numbers are the same.
void Object::MarkDestroyed() {
    if (isDestroyed) return;
    isDestroyed = true;
    if (slot == noSlot) return;   // there were no handles to the object
    ++Life::generations[slot];
    Life::freeSlots.push_back(slot);   // another object can use the slot now, with the new generation
}

// A `Life` belongs to a handle, and tells whether the object was destroyed. It remembers a number, the generation. There is a list
// of the current generations, in which each object has a slot. When an object is destroyed, the number in its slot changes.
Life::Life(const Object& object) {
    if (object.isDestroyed) return;
    if (object.slot == noSlot) object.slot = TakeSlot();   // this is the first handle to the object
    slot = object.slot;
    generation = generations[slot];
}

// Returns a slot for another object: that of a destroyed one, or a new one.
std::uint32_t Life::TakeSlot() {
    if (freeSlots.empty()) {
        generations.push_back(1);   // 0 means that there is no object
        return static_cast<std::uint32_t>(generations.size() - 1);
    }
    const std::uint32_t freeSlot = freeSlots.back();
    freeSlots.pop_back();
    return freeSlot;
}

void ThrowMissingReference(const std::type_info& type) {
    throw MissingReferenceError("a reference to " + DemangleTypeName(type) + " is missing or its object was destroyed");
}

}  // namespace Engine
