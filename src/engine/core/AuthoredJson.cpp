#include "engine/core/AuthoredJson.h"

#include <iterator>
#include <utility>

#include <fmt/format.h>

namespace Engine {
namespace {

// Counts lines while the parser reads. To find the end of a number, the parser also reads the character after it. If
// that character is a line break, GetLine() still returns the line of the number.
struct LineCounter {
    int lines = 1;
    char last = 0;

    int GetLine() const { return last == '\n' ? lines - 1 : lines; }
};

struct CountingIterator {
    using iterator_category = std::input_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;

    const char* at;
    LineCounter* counter;

    const char& operator*() const { return *at; }
    CountingIterator& operator++() {
        counter->last = *at++;
        if (counter->last == '\n') ++counter->lines;
        return *this;
    }
    CountingIterator operator++(int) {
        const CountingIterator before = *this;
        ++*this;
        return before;
    }
    bool operator==(const CountingIterator& other) const { return at == other.at; }
};

}  // namespace

class AuthoredJson::Reader : public nlohmann::json_sax<Json> {
public:
    Reader(AuthoredJson& authored, std::string file) : authored(authored), file(std::move(file)) {}

    void Parse(const std::string& text) {
        const char* end = text.data() + text.size();
        Json::sax_parse(CountingIterator{text.data(), &counter}, CountingIterator{end, &counter}, this,
                        nlohmann::detail::input_format_t::json, /*strict=*/true, /*ignore_comments=*/true);
    }

    bool null() override { return Add(Json()); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(value); }
    bool number_unsigned(number_unsigned_t value) override { return Add(value); }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(std::move(value)); }
    bool binary(binary_t&) override { return false; }

    bool key(string_t& name) override {
        nextKey = name;
        return true;
    }
    bool start_object(std::size_t) override { return Open(Json::object()); }
    bool start_array(std::size_t) override { return Open(Json::array()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }

    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override {
        authored.mistakes.push_back(fmt::format("{}:{}: {}", file, counter.GetLine(), error.what()));
        return false;
    }

private:
    struct Container {
        Json* json;         // null if its contents are ignored, because its key already has another kind of value
        std::string path;   // all keys that lead to it, for example "bundles.2.goods"
    };

    bool Add(Json value) {
        PutIntoOpenContainer(std::move(value));
        return true;
    }
    bool Open(Json empty) {
        open.push_back(PutIntoOpenContainer(std::move(empty)));
        return true;
    }
    bool Close() {
        open.pop_back();
        return true;
    }

    // Stores a value in the innermost list or object that isn't complete yet. Returns where it is, so that Open() can fill it.
    Container PutIntoOpenContainer(Json value) {
        if (open.empty()) return PutAt(authored.root, "", std::move(value));
        auto& [parent, path] = open.back();
        const bool isIgnored = !parent;   // PutAt() has rejected the list or object, so its contents don't count either
        if (isIgnored) return {nullptr, path};
        if (parent->is_array()) {
            parent->push_back(nullptr);
            return PutAt(parent->back(), fmt::format("{}.{}", path, parent->size() - 1), std::move(value));
        }
        return PutAt((*parent)[nextKey], path.empty() ? nextKey : path + "." + nextKey, std::move(value));
    }

    // Stores a value in `at`, to which the keys in `path` lead. Each value may only be defined once. But several files can define
    // the same object or list, and each adds its own contents. If the value can't be stored, the result has no `json`.
    Container PutAt(Json& at, const std::string& path, Json value) {
        // The file and line where the value was defined first. If this is the first time, they are the current ones.
        Place& definition = authored.places.try_emplace(path, file, counter.GetLine()).first->second;
        if (at.is_null()) {
            at = std::move(value);
            return {&at, path};
        }
        const bool canAddContents = at.is_structured() && at.type() == value.type();
        const bool isInSameFile = definition.file == file;
        if (!canAddContents || isInSameFile) ReportSecondDefinition(path, definition);
        return {canAddContents ? &at : nullptr, path};   // for example, a number can't get the contents of an object
    }

    // Reports that a value is defined twice. The message names both places: "shop.json:12: gold: already defined in shop.json:7".
    void ReportSecondDefinition(const std::string& path, Place& definition) {
        const std::string firstPlace = fmt::format("{}:{}", definition.file, definition.line);
        definition = {file, counter.GetLine()};   // Report() looks up the place in `places`, and must find the second one
        authored.Report(path, "already defined in " + firstPlace);
    }

    AuthoredJson& authored;
    std::string file;
    LineCounter counter;
    std::string nextKey;
    std::vector<Container> open;   // lists and objects that aren't complete yet, from the outermost to the innermost
};

void AuthoredJson::Read(const std::string& file, const std::string& text) { Reader(*this, file).Parse(text); }

void AuthoredJson::Check(const JsonType& type) {
    type.Check(root, "", [this](const std::string& path, const std::string& mistake) { Report(path, mistake); });
}

// Adds a mistake about the value at `path`, with its file and line. If the key is missing in the files, uses the line
// of the object in which the key should be.
void AuthoredJson::Report(const std::string& path, const std::string& mistake) {
    for (std::string nearest = path;; nearest.resize(nearest.find_last_of('.'))) {
        const auto place = places.find(nearest);
        if (place != places.end()) {
            mistakes.push_back(fmt::format("{}:{}: {}: {}", place->second.file, place->second.line, path, mistake));
            return;
        }
        if (nearest.find('.') == std::string::npos) break;
    }
    mistakes.push_back(path + ": " + mistake);
}

}  // namespace Engine
