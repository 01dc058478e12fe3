#include "sdk/common/extensions/DeterministicJson.h"

#include <map>

#include <nlohmann/json.hpp>

#include "sdk/common/extensions/Bytes.h"

namespace Vantor::CommonSdk {
namespace {

using Engine::Json;

// Returns a number in its usual binary form (two's complement), lowest byte first. Leaves out the highest bytes if they only repeat
// the sign. So 5 has a single byte, and 0 has none.
std::string ToBytes(std::int64_t value) {
    const bool isNegative = value < 0;
    const std::int64_t onlySignBits = isNegative ? -1 : 0;
    std::string bytes;
    for (; value != onlySignBits; value >>= 8) bytes += static_cast<char>(value);
    // The highest bit is the sign. If it is wrong, add another byte: for example, 128 needs two, because a single one means -128.
    const bool looksNegative = !bytes.empty() && (bytes.back() & 0x80);
    if (looksNegative != isNegative) bytes += isNegative ? '\xFF' : '\0';
    return bytes;
}

struct Writer {
    std::string text;
    std::string digestedBytes;   // like `text`, but integers are binary, and floating-point numbers are left out

    void WriteText(const std::string& piece) { Write(piece, /*bytes=*/piece); }
    void Write(const std::string& piece, const std::string& bytes) {
        text += piece;
        digestedBytes += bytes;
    }

    // Writes a value twice: as text, and as bytes for the MD5 digest of the document. These bytes contain integers in binary form,
    // and no floating-point numbers. So the digest stays the same if only a floating-point number changes.
    void WriteJson(const Json& json) {
        if (json.is_object()) {
            WriteObject(json);
        } else if (json.is_array()) {
            WriteList(json);
        } else if (json.is_number_integer()) {
            Write(json.dump(), /*bytes=*/ToBytes(json.get<std::int64_t>()));
        } else if (json.is_number_float()) {
            Write(fmt::to_string(json.get<float>()), /*bytes=*/"");
        } else {
            WriteText(json.dump());
        }
    }
    // Sorts the members by their keys, so that equal objects always have the same text.
    void WriteObject(const Json& object) {
        std::map<std::string, const Json*> sorted;
        for (auto& [key, value] : object.items()) sorted.emplace(key, &value);
        const char* separator = "";
        WriteText("{");
        for (auto& [key, value] : sorted) {
            WriteText(separator);
            separator = ",";
            WriteText(Json(key).dump());
            WriteText(":");
            WriteJson(*value);
        }
        WriteText("}");
    }
    void WriteList(const Json& list) {
        const char* separator = "";
        WriteText("[");
        for (auto& value : list) {
            WriteText(separator);
            separator = ",";
            WriteJson(value);
        }
        WriteText("]");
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
