#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace Vantor::CommonSdk {

// Small texts that last, each in a file of its own: what was set is safe at once. They are read at the first use; from
// then on this knows best, so that there should be one for a folder.
class FileSystemStorageDictionary {
public:
    using Entries = std::map<std::string, std::string, std::less<>>;

    explicit FileSystemStorageDictionary(std::filesystem::path folder);

    std::optional<std::string> Get(std::string_view key);
    const Entries& GetAll();

    void Set(const std::string& key, const std::string& value);
    bool Remove(const std::string& key);   // whether there was one
    void Clear();

private:
    void Load();

    const std::filesystem::path folder;
    bool isLoaded = false;
    Entries entries;
};

// The dictionaries below one folder. Each belongs to a name, as a rule that of the class that uses it.
class FileSystemStorageDictionaryFactory {
public:
    explicit FileSystemStorageDictionaryFactory(std::filesystem::path root) : root(std::move(root)) {}

    std::shared_ptr<FileSystemStorageDictionary> Create(const std::string& nspace) const;   // a new one each time
    bool Exists(const std::string& nspace) const;
    void Delete(const std::string& nspace) const;

private:
    const std::filesystem::path root;
};

}  // namespace Vantor::CommonSdk
