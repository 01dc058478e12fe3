#include "engine/core/AuthoredXml.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Engine {
namespace {

std::vector<std::string>& GetAllMistakes() {
    static std::vector<std::string> mistakes;
    return mistakes;
}

// Finds out whether a document is nested too deeply.
struct NestingCheck : pugi::xml_tree_walker {
    static constexpr int maxDepth = 200;
    pugi::xml_node tooDeepElement;   // the first one, if there is any

    bool for_each(pugi::xml_node& node) override {
        if (depth() < maxDepth) return true;
        tooDeepElement = node;
        return false;
    }
};

}  // namespace

// Parses a file. If that fails, reports the mistake with its line, and GetRoot() is empty. Files with elements that are nested too
// deeply are rejected, because recursive functions would overflow the stack.
AuthoredXml::AuthoredXml(std::string givenText, std::string path) : text(std::move(givenText)), path(std::move(path)) {
    const auto result = document.load_buffer(text.data(), text.size());
    if (result) {
        NestingCheck check;
        const bool isWithinLimit = document.traverse(check);
        if (isWithinLimit) return;
        Report(check.tooDeepElement, "nested too deeply");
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
