#include "sdk/common/extensions/DeterministicJson.h"

#include <map>

#include <nlohmann/json.hpp>

#include "sdk/common/extensions/Bytes.h"

namespace Vantor::CommonSdk {
namespace {

using Engine::Json;

// Returns the shortest two's complement form of `value`, lowest byte first. The highest bit is the sign: 127 has one byte, but 128
// has two, because a single byte would mean -128. The result is empty for 0.
std::string ToBytes(std::int64_t value) {
    std::string bytes;
    // Whether the bytes so far look like a negative number.
    const auto hasSignBit = [&] { return !bytes.empty() && (bytes.back() & 0x80); };
    while (value != 0) {
        const bool isComplete = value == -1 && hasSignBit();   // all further bytes would only repeat the sign
        if (isComplete) return bytes;
        bytes += static_cast<char>(value);
        value >>= 8;
    }
    if (hasSignBit()) bytes += '\0';   // the number is positive
    return bytes;
}

struct Writer {
    std::string text;
    std::string digestedBytes;   // like `text`, but integers are binary, and floating-point numbers are missing

    void WriteText(const std::string& piece) { Write(piece, /*bytes=*/piece); }
    void Write(const std::string& piece, const std::string& bytes) {
        text += piece;
        digestedBytes += bytes;
    }

    // Writes a document both as text and as the bytes from which its MD5 digest is calculated. The members of objects are sorted by
    // their keys, so that equal documents always have the same text. The bytes are those of the text, except for numbers.
    void WriteJson(const Json& json) {
        if (json.is_object()) {
            std::map<std::string, const Json*> sorted;
            for (auto& [key, value] : json.items()) sorted.emplace(key, &value);
            const char* separator = "{";
            for (auto& [key, value] : sorted) {
                WriteText(separator);
                separator = ",";
                WriteText(Json(key).dump());
                WriteText(":");
                WriteJson(*value);
            }
            WriteText(sorted.empty() ? "{}" : "}");
        } else if (json.is_array()) {
            const char* separator = "[";
            for (auto& value : json) {
                WriteText(separator);
                separator = ",";
                WriteJson(value);
            }
            WriteText(json.empty() ? "[]" : "]");
        } else if (json.is_number_integer()) {
            Write(json.dump(), /*bytes=*/ToBytes(json.get<std::int64_t>()));
        } else if (json.is_number_float()) {
            Write(fmt::to_string(json.get<float>()), /*bytes=*/"");   // the digest ignores these numbers
        } else {
            WriteText(json.dump());
        }
    }
};

Writer WriteAll(const Json& json) {
    Writer writer;
    writer.WriteJson(json);
    return writer;
}

}  // namespace

std::string ToDeterministicText(const Json& json) { return WriteAll(json).text; }
std::string ToDeterministicMd5(const Json& json) { return ToMd5(WriteAll(json).digestedBytes); }

}  // namespace Vantor::CommonSdk
