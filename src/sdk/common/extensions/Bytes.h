#pragma once

#include <string>
#include <string_view>

namespace Vantor::CommonSdk {

std::string ToMd5(std::string_view bytes);   // 32 upper-case digits

// The 16 bytes of a GUID in the order of its text, and whether a text is one: "00112233-4455-6677-8899-aabbccddeeff".
std::string ToUuidBytes(std::string_view guid);
bool IsGuid(std::string_view text);

}  // namespace Vantor::CommonSdk
