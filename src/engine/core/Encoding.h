#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

struct z_stream_s;

namespace Engine {

// Bytes travel in strings. What can't be read throws a std::runtime_error.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);

// Everything but plain letters, digits and -_.~ as %20. What is no such code stays as it is.
std::string EscapeUrl(std::string_view text);
std::string UnescapeUrl(std::string_view text);

std::string Gzip(std::string_view bytes);

// A few bytes can unpack to any number: what grows beyond the limit is refused.
constexpr std::size_t mostUnpacked = 32 << 20;
std::string Gunzip(std::string_view bytes, std::size_t most = mostUnpacked);

// The same for bytes that come in pieces.
class Gunzipper {
public:
    explicit Gunzipper(std::size_t most = mostUnpacked);

    void Add(std::string_view piece, std::string& unpacked);
    bool IsWhole() const { return isWhole; }   // ended where the packer ended it

private:
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> stream;
    std::size_t left;
    bool isWhole = false;
};

// AES with a key of 32 bytes and PKCS#7 padding: chained from a vector of 16 bytes, or each block by itself.
std::string EncryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});
std::string DecryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});

// Texts are UTF-8, while many limits count 16-bit units, of which a rarer character takes two.
int CountUnits(std::string_view text);
std::string CutUnits(std::string_view text, int count);   // the first ones, without half a character

}  // namespace Engine
