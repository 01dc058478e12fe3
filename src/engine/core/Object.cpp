#include "engine/core/Object.h"

#include "engine/core/Log.h"

namespace Engine {

std::vector<std::uint32_t> Life::generations;
std::vector<std::uint32_t> Life::freeSlots;

Object::Object() {
    if (Life::freeSlots.empty()) {
        slot = static_cast<std::uint32_t>(Life::generations.size());
        Life::generations.push_back(1);
    } else {
        slot = Life::freeSlots.back();
        Life::freeSlots.pop_back();
    }
}

Object::~Object() { MarkDestroyed(); }

void Object::MarkDestroyed() {
    if (isDestroyed) return;
    isDestroyed = true;
    if (++Life::generations[slot] != 0)
        Life::freeSlots.push_back(slot);  // a slot that has run through its numbers rests
}

Life::Life(const Object& object)
    : slot(object.slot), generation(object.isDestroyed ? 0 : generations[object.slot]) {}

void ThrowMissingReference(const std::type_info& type) {
    throw MissingReferenceError("a reference to " + DemangleTypeName(type) + " is missing or its object was destroyed");
}

}  // namespace Engine
