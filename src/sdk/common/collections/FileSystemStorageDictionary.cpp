#include "sdk/common/collections/FileSystemStorageDictionary.h"

#include <algorithm>

#include "engine/core/Encoding.h"
#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/extensions/Paths.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Collections.FileSystemStorageDictionary");

constexpr std::string_view versionFile = ".b64url";   // an empty file; marks folders whose file names are in Base64

std::string ToFileName(std::string_view text) {
    std::string name = Engine::ToBase64(text);
    std::ranges::replace(name, '/', '_');
    return name;
}

std::string FromFileName(std::string name) {
    std::ranges::replace(name, '_', '/');
    return Engine::FromBase64(name);
}

// Runs `work`, which changes files. If it throws, logs the error and continues.
template <class F>
void Attempt(F work) {
    try {
        work();
    } catch (...) {
        const auto error = std::current_exception();
        log.Error(error, GetMessage(error));
    }
}

}  // namespace

FileSystemStorageDictionary::FileSystemStorageDictionary(fs::path path) : folder(std::move(path)) {
    Attempt([&] { fs::create_directories(folder); });
}

std::optional<std::string> FileSystemStorageDictionary::Get(std::string_view key) {
    Load();
    const auto found = entries.find(key);
    return found == entries.end() ? std::nullopt : std::optional(found->second);
}

const FileSystemStorageDictionary::Entries& FileSystemStorageDictionary::GetAll() {
    Load();
    return entries;
}

void FileSystemStorageDictionary::Set(const std::string& key, const std::string& value) {
    Load();
    entries[key] = value;
    Attempt([&] { Engine::Files::Write(folder / ToFileName(key), value); });
}

// Deletes a value and its file. Returns false if there is no such key.
bool FileSystemStorageDictionary::Remove(const std::string& key) {
    Load();
    if (entries.erase(key) == 0) return false;
    Attempt([&] { fs::remove(folder / ToFileName(key)); });
    return true;
}

void FileSystemStorageDictionary::Clear() {
    Load();
    while (!entries.empty()) Remove(std::string(entries.begin()->first));
}

// This dictionary keeps each value in a file of its own. All other functions call this one first. The first call reads all files
// into `entries`.
void FileSystemStorageDictionary::Load() {
    if (isLoaded) return;
    isLoaded = true;
    TouchFile(folder / versionFile);   // an empty file: marks folders whose file names are in Base64, but isn't needed here
    std::error_code error;
    const fs::directory_iterator files(folder, error);   // contains no files after an error
    if (error) log.Error("Unable to read directory " + folder.string());
    for (auto& file : files) {
        const bool hasValue = file.is_regular_file(error) && file.path().filename() != versionFile;
        if (hasValue) LoadFile(file.path());
    }
}

// Reads one value. The name of its file is the key in Base64.
void FileSystemStorageDictionary::LoadFile(const fs::path& file) {
    std::optional<std::string> key;
    try {
        key = FromFileName(file.filename());
        entries[*key] = Engine::Files::Read(file).value();
    } catch (...) {
        log.Error(std::current_exception(), "Bad key in filesystem: " + file.string(), "Load");
        const bool isNameValid = key.has_value();
        std::error_code ignored;
        if (!isNameValid) fs::remove(file, ignored);   // a file with a valid name stays: reading it may work the next time
    }
}

std::shared_ptr<FileSystemStorageDictionary> FileSystemStorageDictionaryFactory::Create(const std::string& nspace) const {
    return std::make_shared<FileSystemStorageDictionary>(root / ToFileName(nspace));
}

bool FileSystemStorageDictionaryFactory::Exists(const std::string& nspace) const {
    std::error_code error;   // ignored: if the folder can't be accessed, the result is false
    return fs::exists(root / ToFileName(nspace), error);
}

// Deletes the folder of a dictionary, with all its values.
void FileSystemStorageDictionaryFactory::Delete(const std::string& nspace) const {
    std::error_code error;
    const auto count = fs::remove_all(root / ToFileName(nspace), error);
    if (!error && count > 0) return;
    log.Error(fmt::format("Could not delete FileStorageDictionary {}: {}", nspace, error ? error.message() : "it doesn't exist"));
}

}  // namespace Vantor::CommonSdk
