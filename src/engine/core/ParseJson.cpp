#include "engine/core/ParseJson.h"

#include <utility>
#include <vector>

#include <nlohmann/json.hpp>

namespace Engine {
namespace {

constexpr std::size_t mostNested = 200;

// The library's own reader compares each member's name with all before it: an object of 100,000 took it 14 seconds.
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

    bool key(string_t& name) override {
        constexpr std::size_t mostCompared = 1000;   // of several members with one name the last counts, but among so many the first
        auto& members = open.back()->get_ref<Json::object_t&>();
        next = members.size() < mostCompared ? &members[name] : &members.emplace_back(std::move(name), nullptr).second;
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
    bool Add(Json value) {
        if (!open.empty() && open.back()->is_array()) next = &open.back()->emplace_back();
        *next = std::move(value);
        return true;
    }
    bool Open(Json empty) {
        if (open.size() == mostNested) throw JsonError("nested too deep");
        Add(std::move(empty));
        open.push_back(next);
        return true;
    }
    bool Close() {
        open.pop_back();
        return true;
    }

    std::vector<Json*> open;   // lists and objects
    Json* next = &root;        // where a value comes to stand
};

}  // namespace

Json ParseJson(std::string_view text) {
    Reader reader;
    Json::sax_parse(text, &reader);
    return std::move(reader.root);
}

}  // namespace Engine
