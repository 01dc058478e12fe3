#include "engine/core/ParseJson.h"

#include <utility>
#include <vector>

#include <nlohmann/json.hpp>

namespace Engine {
namespace {

constexpr std::size_t maxDepth = 200;

// Replaces the reader of the JSON library, which compares each new key with all earlier keys. With that reader, an
// object with 100,000 members took 14 seconds.
class Reader : public nlohmann::json_sax<Json> {
public:
    Json root;

    bool null() override { return Add(nullptr); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(value); }
    bool number_unsigned(number_unsigned_t value) override { return Add(value); }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(std::move(value)); }
    bool binary(binary_t&) override { return false; }

    // The parser calls this for each key of an object, before it reads the key's value. Prepares the place for that value.
    bool key(string_t& name) override {
        constexpr std::size_t maxSearched = 1000;
        auto& members = open.back()->get_ref<Json::object_t&>();
        if (members.size() < maxSearched) {
            rootOrMember = &members[name];   // no object should have a key twice; if one does, the new value replaces the old one
        } else {
            // In a large object, looking for an earlier member with this key would take too long. So add a new one in any case. If
            // there are two, later searches find the old one.
            rootOrMember = &members.emplace_back(std::move(name), nullptr).second;
        }
        return true;
    }
    bool start_object(std::size_t) override { return Open(Json::object()); }
    bool start_array(std::size_t) override { return Open(Json::array()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }

    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override {
        throw JsonError(error.what());
    }

private:
    // Stores a value in the innermost list or object that isn't complete yet, or as the root. Returns the stored value.
    Json& Store(Json value) {
        const bool isInList = !open.empty() && open.back()->is_array();
        Json& target = isInList ? open.back()->emplace_back() : *rootOrMember;
        target = std::move(value);
        return target;
    }
    bool Add(Json value) {
        Store(std::move(value));
        return true;
    }
    // Begins a list or an object. The values that follow belong to it, until Close().
    bool Open(Json empty) {
        if (open.size() == maxDepth) throw JsonError("nested too deeply");
        open.push_back(&Store(std::move(empty)));
        return true;
    }
    bool Close() {
        open.pop_back();
        return true;
    }

    std::vector<Json*> open;   // lists and objects that aren't complete yet, from the outermost to the innermost
    Json* rootOrMember = &root;   // where the next value belongs unless it is in a list: at first the root, then the latest key
};

}  // namespace

Json ParseJson(std::string_view text) {
    Reader reader;
    Json::sax_parse(text, &reader);
    return std::move(reader.root);
}

}  // namespace Engine
