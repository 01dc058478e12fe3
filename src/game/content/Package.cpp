#include "game/content/Package.h"

#include <openssl/evp.h>
#include <zstd.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <vector>

#include <fmt/format.h>

namespace Corvex {
namespace {

namespace fs = std::filesystem;

constexpr int compressionLevel = 9;
constexpr std::size_t maxLineBytes = 255;   // the usual limit for file names

// Computes the SHA-256 of all added bytes.
class Hasher {
public:
    Hasher() { EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr); }
    void Add(std::string_view bytes) { EVP_DigestUpdate(context.get(), bytes.data(), bytes.size()); }
    std::string Finish() {   // returns the SHA-256 in hexadecimal digits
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

    // Returns the next bytes of the unpacked archive: between 1 and `maxBytes`, or none at its end.
    std::string_view Read(std::size_t maxBytes) {
        while (position == output.pos) {   // all bytes in `unpacked` have been returned
            if (!UnpackMore()) return {};
        }
        const std::string_view next(unpacked.data() + position, std::min(maxBytes, output.pos - position));
        position += next.size();
        return next;
    }

    // The archive contains the path and the size of each file as lines of text.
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
    // Unpacks the next part of the archive into `unpacked`. Returns false at the end of the archive.
    bool UnpackMore() {
        // zstd only takes the last byte of an archive when it has returned all unpacked bytes. So if it has taken all input, and
        // the file has no more, nothing is left to unpack.
        const bool hasTakenAllInput = input.pos == input.size;
        if (hasTakenAllInput && !ReadFile()) {
            if (isIncomplete) throw Package::Broken("the archive is incomplete");
            return false;
        }
        output = {unpacked.data(), unpacked.size(), 0};
        position = 0;
        const std::size_t result = ZSTD_decompressStream(stream.get(), &output, &input);
        if (ZSTD_isError(result)) throw Package::Broken(ZSTD_getErrorName(result));
        isIncomplete = result != 0;   // zstd returns 0 at the end of an archive
        return true;
    }

    // Reads the next compressed bytes from the file. Returns false at the end of the file.
    bool ReadFile() {
        file.read(packed.data(), static_cast<std::streamsize>(packed.size()));
        input = {packed.data(), static_cast<std::size_t>(file.gcount()), 0};
        return input.size > 0;
    }

    std::ifstream file;
    std::unique_ptr<ZSTD_DStream, decltype(&ZSTD_freeDStream)> stream{ZSTD_createDStream(), ZSTD_freeDStream};
    std::vector<char> packed = std::vector<char>(ZSTD_DStreamInSize());
    std::vector<char> unpacked = std::vector<char>(ZSTD_DStreamOutSize());
    ZSTD_inBuffer input = {};
    ZSTD_outBuffer output = {};
    std::size_t position = 0;   // in `unpacked`, after the bytes that Read() has returned
    bool isIncomplete = true;   // the compressed stream hasn't ended yet
};

// Throws if a path in the archive leads out of the package's folder. The archive comes from a server, and a faulty one must not
// overwrite other files.
fs::path CheckPath(const std::string& text) {
    const fs::path path = text;
    const bool isWithin = !path.empty() && path.is_relative() && path.has_filename() &&
                          std::ranges::none_of(path, [](const fs::path& part) { return part == ".." || part == "."; });
    if (!isWithin) throw Package::Broken("the archive has an invalid path: " + text);
    return path;
}

std::int64_t ReadSize(const std::string& line) {
    std::int64_t size = -1;   // returned if `line` isn't a number
    std::from_chars(line.data(), line.data() + line.size(), size);
    return size;
}

// Creates the folder for a file of the archive. `name` is the file's path in the archive. Throws if an earlier file has the same
// path, or has the path of this file's folder.
void CreateFolderOf(const fs::path& path, const std::string& name) {
    std::error_code error;
    fs::create_directories(path.parent_path(), error);
    const bool isFolderAFile = error == std::errc::not_a_directory;
    if (isFolderAFile || fs::exists(path)) throw Package::Broken("the archive repeats a path: " + name);
}

// Writes the next `size` bytes of the archive to a new file.
void UnpackFile(Reader& archive, const fs::path& path, std::int64_t size) {
    std::ofstream file(path, std::ios::binary);
    for (std::int64_t missingBytes = size; missingBytes > 0;) {
        const std::string_view part = archive.Read(static_cast<std::size_t>(missingBytes));
        if (part.empty()) throw Package::Broken("the archive is incomplete");
        file.write(part.data(), static_cast<std::streamsize>(part.size()));
        missingBytes -= static_cast<std::int64_t>(part.size());
    }
    file.close();
    if (!file) throw std::runtime_error("can't write " + path.string());
}

}  // namespace

// Creates an archive from the files: the path, the size and the content of each one, all compressed together.
std::string Package::Pack(const Files& files) {
    std::string uncompressed;
    for (const auto& [path, content] : files) uncompressed += fmt::format("{}\n{}\n{}", path, content.size(), content);
    std::string packed(ZSTD_compressBound(uncompressed.size()), '\0');
    const std::size_t size =
        ZSTD_compress(packed.data(), packed.size(), uncompressed.data(), uncompressed.size(), compressionLevel);
    if (ZSTD_isError(size)) throw std::runtime_error(ZSTD_getErrorName(size));
    packed.resize(size);
    return packed;
}

// Unpacks a downloaded package, for example with a city, into a new folder. Throws if the files have more than `maxBytes` bytes
// together, so that a faulty package can't fill the disk.
void Package::Unpack(const fs::path& package, const fs::path& folder, std::int64_t maxBytes) {
    std::int64_t allowedBytes = maxBytes;   // for the rest of the files
    Reader archive(package);   // contains the path, the size and the content of each file
    for (std::string name = archive.ReadLine(); !name.empty(); name = archive.ReadLine()) {
        const fs::path path = folder / CheckPath(name);
        const std::int64_t size = ReadSize(archive.ReadLine());   // negative if it is invalid
        if (size < 0 || size > allowedBytes) throw Package::Broken("the archive is too large");
        allowedBytes -= size;
        CreateFolderOf(path, name);
        UnpackFile(archive, path, size);
    }
    fs::create_directories(folder);   // doesn't exist yet if the package is empty
}

// Returns the SHA-256 of a file. Reads the file in small parts, because it may be too large for the memory.
std::string Package::GetHash(const fs::path& path) {
    Hasher hasher;
    std::ifstream file(path, std::ios::binary);
    std::vector<char> buffer(1 << 16);
    while (file) {   // false at the end of the file
        file.read(buffer.data(), static_cast<std::streamsize>(buffer.size()));
        hasher.Add({buffer.data(), static_cast<std::size_t>(file.gcount())});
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
