#pragma once

#include <string>
#include <string_view>

namespace Vantor::CommonSdk {

std::string ToMd5(std::string_view bytes);   // 32 upper-case hexadecimal digits

// A GUID is a text such as "00112233-4455-6677-8899-aabbccddeeff". ToUuidBytes() returns its 16 bytes in the same
// order, and throws if the text isn't a GUID.
std::string ToUuidBytes(std::string_view guid);
bool IsGuid(std::string_view text);

}  // namespace Vantor::CommonSdk
