#pragma once

#include <string_view>

namespace Engine {

// For who can do without it: Sprite::Find logs what is missing.
bool HasPicture(std::string_view name);

}  // namespace Engine
