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
    bool for_each(pugi::xml_node&) override { return depth() < 200; }
};

}  // namespace

AuthoredXml::AuthoredXml(std::string givenText, std::string path) : text(std::move(givenText)), path(std::move(path)) {
    const auto result = document.load_buffer(text.data(), text.size());
    NestingCheck check;
    if (result && document.traverse(check)) return;
    Report(GetPlace(result.offset), result ? "nested too deeply" : result.description());
    document.reset();
}

const std::vector<std::string>& AuthoredXml::GetMistakes() { return GetAllMistakes(); }

std::string AuthoredXml::GetPlace(std::ptrdiff_t offset) const {
    const auto end = text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(text));
    return fmt::format("{}:{}", path, 1 + std::count(text.begin(), end, '\n'));
}

void AuthoredXml::Report(std::string_view place, std::string_view mistake) {
    std::string told = fmt::format("{}: {}", place, mistake);
    if (std::ranges::count(GetAllMistakes(), told)) return;
    Log::Error("{}", told);
    GetAllMistakes().push_back(std::move(told));
}

}  // namespace Engine
