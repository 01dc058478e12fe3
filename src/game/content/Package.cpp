#include "game/content/Package.h"

#include <openssl/evp.h>
#include <zlib.h>
#include <zstd.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <vector>

#include <fmt/format.h>

#include "engine/platform/Files.h"

namespace Corvex {
namespace {

namespace fs = std::filesystem;

constexpr int level = 9;
constexpr std::size_t maxLineBytes = 255;       // the usual limit for file names
constexpr std::size_t maxListBytes = 100'000;   // the package with a city's levels needs about 2,000

// File that lists all unpacked files: the path of each file, followed by a line with its checksum and size. The first
// line is the checksum of the list itself.
constexpr char listName[] = ".files";

std::uint32_t AddToChecksum(std::uint32_t checksum, std::string_view bytes) {
    return static_cast<std::uint32_t>(crc32_z(checksum, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string Describe(std::uint32_t checksum, std::int64_t size) { return fmt::format("{:08x} {}", checksum, size); }

std::string DescribeFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> part(1 << 16);
    std::uint32_t checksum = 0;
    std::int64_t size = 0;
    while (file.read(part.data(), static_cast<std::streamsize>(part.size())), file.gcount() > 0) {
        checksum = AddToChecksum(checksum, {part.data(), static_cast<std::size_t>(file.gcount())});
        size += file.gcount();
    }
    return Describe(checksum, size);
}

// Computes the SHA-256 of all added bytes.
class Hasher {
public:
    Hasher() { EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr); }
    void Add(std::string_view bytes) { EVP_DigestUpdate(context.get(), bytes.data(), bytes.size()); }
    std::string Finish() {
        unsigned char digest[EVP_MAX_MD_SIZE];
        unsigned size = 0;
        EVP_DigestFinal_ex(context.get(), digest, &size);
        return fmt::format("{:02x}", fmt::join(digest, digest + size, ""));
    }

private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

// Unpacks an archive in small parts, because a whole city might not fit into a small device's memory.
class Reader {
public:
    explicit Reader(const fs::path& path) : file(path, std::ios::binary) {}

    std::string_view Read(std::size_t most) {   // returns an empty text at the end of the archive
        while (at == output.pos) {
            if (input.pos == input.size) {
                file.read(packed.data(), static_cast<std::streamsize>(packed.size()));
                input = {packed.data(), static_cast<std::size_t>(file.gcount()), 0};
                if (input.size == 0 && isIncomplete) throw Package::Broken("the archive is incomplete");
                if (input.size == 0) return {};
            }
            output = {unpacked.data(), unpacked.size(), 0};
            at = 0;
            const std::size_t result = ZSTD_decompressStream(stream.get(), &output, &input);
            if (ZSTD_isError(result)) throw Package::Broken(ZSTD_getErrorName(result));
            isIncomplete = result != 0;
        }
        const std::size_t count = std::min(most, output.pos - at);
        return {unpacked.data() + std::exchange(at, at + count), count};
    }

    std::string ReadLine() {
        std::string line;
        for (;;) {
            const std::string_view next = Read(1);
            if (next.empty() || next[0] == '\n') return line;
            line += next[0];
            if (line.size() > maxLineBytes) throw Package::Broken("the archive has a line that is too long");
        }
    }

private:
    std::ifstream file;
    std::unique_ptr<ZSTD_DStream, decltype(&ZSTD_freeDStream)> stream{ZSTD_createDStream(), ZSTD_freeDStream};
    std::vector<char> packed = std::vector<char>(ZSTD_DStreamInSize());
    std::vector<char> unpacked = std::vector<char>(ZSTD_DStreamOutSize());
    ZSTD_inBuffer input = {};
    ZSTD_outBuffer output = {};
    std::size_t at = 0;
    bool isIncomplete = true;   // the compressed stream hasn't ended yet
};

fs::path CheckPath(const std::string& text) {
    const fs::path path = text;
    const bool isWithin = !path.empty() && path != listName && path.is_relative() && path.has_filename() &&
                          std::ranges::none_of(path, [](const fs::path& part) { return part == ".." || part == "."; });
    if (!isWithin) throw Package::Broken("the archive has an invalid path: " + text);
    return path;
}

std::int64_t ReadSize(const std::string& line) {
    std::int64_t size = -1;   // returned if `line` isn't a number
    std::from_chars(line.data(), line.data() + line.size(), size);
    return size;
}

void WriteList(const fs::path& folder, const std::string& list) {
    Engine::Files::Write(folder / listName, fmt::format("{:08x}\n{}", AddToChecksum(0, list), list));
}

// Checks a package that an older version of the game has unpacked without writing a list. Packs the files again, and compares the
// hash with the name of the folder. If they match, writes the list.
bool IsWholeWithoutList(const fs::path& folder) {
    Package::Files files;
    std::string list;
    std::error_code error;
    for (const auto& each : fs::recursive_directory_iterator(folder, error)) {
        if (!each.is_regular_file()) continue;
        files[each.path().lexically_relative(folder).generic_string()] = Engine::Files::Read(each.path()).value_or("");
    }
    if (Package::GetHashOf(Package::Pack(files)) != folder.filename().string()) return false;
    for (const auto& [path, content] : files) {
        list += path + '\n' + Describe(AddToChecksum(0, content), std::ssize(content)) + '\n';
    }
    WriteList(folder, list);
    return true;
}

}  // namespace

std::string Package::Pack(const Files& files) {
    std::string all;
    for (const auto& [path, content] : files) all += fmt::format("{}\n{}\n{}", path, content.size(), content);
    std::string packed(ZSTD_compressBound(all.size()), '\0');
    packed.resize(ZSTD_compress(packed.data(), packed.size(), all.data(), all.size(), level));
    return packed;
}

void Package::Unpack(const fs::path& package, const fs::path& folder, std::int64_t size) {
    Reader reader(package);
    std::string list;
    for (std::string name; !(name = reader.ReadLine()).empty();) {
        const fs::path path = folder / CheckPath(name);
        const std::int64_t length = ReadSize(reader.ReadLine());
        std::int64_t rest = length;
        std::uint32_t checksum = 0;
        if (length < 0 || length > size || list.size() > maxListBytes) throw Package::Broken("the archive is too large");
        size -= length;
        std::error_code error;
        fs::create_directories(path.parent_path(), error);
        if (error == std::errc::not_a_directory || fs::exists(path)) throw Package::Broken("the archive repeats a path: " + name);
        std::ofstream file(path, std::ios::binary);
        while (rest > 0) {
            const std::string_view part = reader.Read(static_cast<std::size_t>(rest));
            if (part.empty()) throw Package::Broken("the archive is incomplete");
            file.write(part.data(), static_cast<std::streamsize>(part.size()));
            checksum = AddToChecksum(checksum, part);
            rest -= static_cast<std::int64_t>(part.size());
        }
        file.close();
        if (!file) throw std::runtime_error("can't write " + path.string());
        list += name + '\n' + Describe(checksum, length) + '\n';
    }
    fs::create_directories(folder);
    WriteList(folder, list);
}

bool Package::IsWhole(const fs::path& folder) {
    if (!fs::exists(folder / listName)) return IsWholeWithoutList(folder);
    std::istringstream list(Engine::Files::Read(folder / listName).value_or(""));
    std::string checksum, files;
    std::getline(list, checksum);
    for (std::string name, description; std::getline(list, name) && std::getline(list, description);) {
        if (DescribeFile(folder / name) != description) return false;
        files += name + '\n' + description + '\n';
    }
    return checksum == fmt::format("{:08x}", AddToChecksum(0, files));
}

std::string Package::GetHash(const fs::path& path) {
    Hasher hasher;
    std::ifstream file(path, std::ios::binary);
    std::vector<char> part(1 << 16);
    while (file.read(part.data(), static_cast<std::streamsize>(part.size())), file.gcount() > 0) {
        hasher.Add({part.data(), static_cast<std::size_t>(file.gcount())});
    }
    return hasher.Finish();
}

std::string Package::GetHashOf(std::string_view bytes) {
    Hasher hasher;
    hasher.Add(bytes);
    return hasher.Finish();
}

bool Package::IsName(std::string_view name) {
    return !name.empty() && name.size() <= 100 && std::ranges::all_of(name, [](char letter) {
        return ('a' <= letter && letter <= 'z') || ('0' <= letter && letter <= '9') || letter == '-' || letter == '_';
    });
}

bool Package::IsHash(std::string_view text) {
    return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

}  // namespace Corvex
