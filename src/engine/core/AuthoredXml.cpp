#include "engine/core/AuthoredXml.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Engine {
namespace {

std::vector<std::string>& GetAllMistakes() {
    static std::vector<std::string> mistakes;
    return mistakes;
}

// Rejects documents that are nested too deeply, because recursive functions would overflow the stack.
struct NestingCheck : pugi::xml_tree_walker {
    pugi::xml_node tooDeep;   // the first element that is nested too deeply

    bool for_each(pugi::xml_node& node) override {
        if (depth() < 200) return true;
        tooDeep = node;
        return false;
    }
};

}  // namespace

// Parses a file. If that fails, reports the mistake with its line, and GetRoot() is empty.
AuthoredXml::AuthoredXml(std::string givenText, std::string path) : text(std::move(givenText)), path(std::move(path)) {
    const auto result = document.load_buffer(text.data(), text.size());
    NestingCheck check;
    if (result && document.traverse(check)) return;
    if (result) {
        Report(check.tooDeep, "nested too deeply");
    } else {
        Report(GetPlace(result.offset), result.description());
    }
    document.reset();
}

const std::vector<std::string>& AuthoredXml::GetMistakes() { return GetAllMistakes(); }

std::string AuthoredXml::GetPlace(std::ptrdiff_t offset) const {
    const auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(text));
    return fmt::format("{}:{}", path, 1 + std::count(text.begin(), end, '\n'));
}

// Logs a mistake with its file and line, unless it was logged before.
void AuthoredXml::Report(std::string_view place, std::string_view mistake) {
    std::string message = fmt::format("{}: {}", place, mistake);
    if (std::ranges::count(GetAllMistakes(), message)) return;
    Log::Error("{}", message);
    GetAllMistakes().push_back(std::move(message));
}

}  // namespace Engine
