#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace Vantor::CommonSdk {

// Strings that are saved on disk, each in a file of its own. Set() writes the file immediately. All files are
// read on first use, and never again. So two objects of this class must never use the same folder.
class FileSystemStorageDictionary {
public:
    using Entries = std::map<std::string, std::string, std::less<>>;

    explicit FileSystemStorageDictionary(std::filesystem::path folder);

    std::optional<std::string> Get(std::string_view key);
    const Entries& GetAll();

    void Set(const std::string& key, const std::string& value);
    bool Remove(const std::string& key);   // false if there is no such key
    void Clear();

private:
    void Load();
    void LoadFile(const std::filesystem::path& file);

    const std::filesystem::path folder;
    bool isLoaded = false;
    Entries entries;
};

// Creates dictionaries in subfolders of `root`. `nspace` is the name of a dictionary, usually the name of the class that uses it.
class FileSystemStorageDictionaryFactory {
public:
    explicit FileSystemStorageDictionaryFactory(std::filesystem::path root) : root(std::move(root)) {}

    std::shared_ptr<FileSystemStorageDictionary> Create(const std::string& nspace) const;   // a new object on each call
    bool Exists(const std::string& nspace) const;
    void Delete(const std::string& nspace) const;

private:
    const std::filesystem::path root;
};

}  // namespace Vantor::CommonSdk
