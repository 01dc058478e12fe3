#include "engine/core/Encoding.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include <openssl/evp.h>
#include <zlib.h>

namespace Engine {
namespace {

constexpr int gzipFormat = 16 + MAX_WBITS;   // tells zlib to use the format of gzip files

auto* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
auto* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// Encrypts or decrypts data with AES-256. If `vector` (the initialization vector) is empty, uses ECB mode, otherwise CBC mode.
std::string RunAes(std::string_view bytes, std::string_view key, std::string_view vector, bool encrypts) {
    const bool isChained = !vector.empty();
    if (key.size() != 32 || (isChained && vector.size() != 16)) throw std::runtime_error("AES: wrong size of key or vector");
    const auto* cipher = isChained ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> owner(EVP_CIPHER_CTX_new(),
                                                                                EVP_CIPHER_CTX_free);
    auto* context = owner.get();
    std::string result(bytes.size() + 16, '\0');   // encrypting adds up to 16 bytes
    int size = 0, rest = 0;
    const bool hasSucceeded =
        EVP_CipherInit_ex(context, cipher, nullptr, Bytes(key), isChained ? Bytes(vector) : nullptr, encrypts) &&
        EVP_CipherUpdate(context, Bytes(result), &size, Bytes(bytes), static_cast<int>(bytes.size())) &&
        EVP_CipherFinal_ex(context, Bytes(result) + size, &rest);
    if (!hasSucceeded) throw std::runtime_error("AES failed: the key is wrong or the data is damaged");
    result.resize(size + rest);
    return result;
}

}  // namespace

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size())));
    return text;
}

// Throws if the text isn't valid Base64.
std::string FromBase64(std::string_view text) {
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    const int size = EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size()));
    if (size < 0 || text.size() % 4 != 0) throw std::runtime_error("not Base64");
    bytes.resize(size - (text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0));   // each '=' was decoded as a zero byte
    return bytes;
}

// Prepares a text for a URL. For example, a space becomes %20.
std::string EscapeUrl(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        const bool isPlain = (letter & 0x80) == 0 &&
                             (std::isalnum(letter) || std::string_view("-_.~").find(letter) != std::string_view::npos);
        escaped += isPlain ? std::string(1, letter) : fmt::format("%{:02X}", static_cast<unsigned char>(letter));
    }
    return escaped;
}

// Replaces codes such as %20 in a URL with their characters. Invalid codes stay as they are.
std::string UnescapeUrl(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        unsigned char code = 0;
        const std::string_view digits = text[0] == '%' ? text.substr(1, 2) : "";
        const bool isCode =
            digits.size() == 2 && std::from_chars(digits.begin(), digits.end(), code, 16).ptr == digits.end();
        plain += isCode ? static_cast<char>(code) : text[0];
        text.remove_prefix(isCode ? 3 : 1);
    }
    return plain;
}

std::string Gzip(std::string_view bytes) {
    constexpr int usualMemory = 8;
    z_stream stream = {};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipFormat, usualMemory, Z_DEFAULT_STRATEGY);
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, &deflateEnd);
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = const_cast<unsigned char*>(Bytes(bytes));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    stream.next_out = Bytes(packed);
    stream.avail_out = static_cast<unsigned>(packed.size());
    if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw std::runtime_error("gzip compression failed");
    packed.resize(stream.total_out);
    return packed;
}

// Throws if the data is damaged or incomplete, or if the result would be larger than `maxSize`.
std::string Gunzip(std::string_view bytes, std::size_t maxSize) {
    z_stream stream = {};
    inflateInit2(&stream, gzipFormat);
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, &inflateEnd);
    // The library zlib reads from `next_in` and writes to `next_out`. Each round unpacks as much as fits into `buffer`.
    stream.next_in = const_cast<unsigned char*>(Bytes(bytes));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    std::string unpacked;
    for (int state = Z_OK; state != Z_STREAM_END;) {   // everything behind the end of the compressed data is ignored
        unsigned char buffer[16384];
        stream.next_out = buffer;
        stream.avail_out = sizeof(buffer);
        state = inflate(&stream, Z_NO_FLUSH);
        if (state != Z_OK && state != Z_STREAM_END) throw std::runtime_error("the gzip stream is damaged or incomplete");
        unpacked.append(reinterpret_cast<const char*>(buffer), sizeof(buffer) - stream.avail_out);
        if (unpacked.size() > maxSize) throw std::runtime_error("the unpacked data is larger than allowed");
    }
    return unpacked;
}

std::string EncryptAes(std::string_view bytes, std::string_view key, std::string_view vector) {
    return RunAes(bytes, key, vector, true);
}

std::string DecryptAes(std::string_view bytes, std::string_view key, std::string_view vector) {
    return RunAes(bytes, key, vector, false);
}

// Returns the length of a UTF-8 text in UTF-16 units. In UTF-16, characters have one unit, except for emoji and other rare ones
// with two.
int CountUtf16Units(std::string_view text) {
    const auto beginsCharacter = [](unsigned char byte) { return (byte & 0xC0) != 0x80; };
    const auto beginsRareCharacter = [](unsigned char byte) { return byte >= 0xF0; };
    return static_cast<int>(std::ranges::count_if(text, beginsCharacter) + std::ranges::count_if(text, beginsRareCharacter));
}

// Some texts have a maximum length that is counted in UTF-16 units, for example messages in the log. Cuts off a text after `count`
// of them, or before the character that would exceed them.
std::string CutUtf16Units(std::string_view text, int count) {
    std::size_t end = 0;
    while (end < text.size()) {
        std::size_t next = end + 1;
        while (next < text.size() && (text[next] & 0xC0) == 0x80) ++next;   // the other bytes of this character
        count -= CountUtf16Units(text.substr(end, next - end));
        if (count < 0) break;
        end = next;
    }
    return std::string(text.substr(0, end));
}

}  // namespace Engine
