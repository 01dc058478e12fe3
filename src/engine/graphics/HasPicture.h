#pragma once

#include <string_view>

namespace Engine {

// Use this for optional pictures, because Sprite::Find() logs an error if a picture is missing.
bool HasPicture(std::string_view name);

}  // namespace Engine
