#include "engine/core/AuthoredXml.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace Engine {
namespace {

std::vector<std::string>& GetAllMistakes() {
    static std::vector<std::string> mistakes;
    return mistakes;
}

}  // namespace

AuthoredXml::AuthoredXml(std::string givenText, std::string path) : text(std::move(givenText)), path(std::move(path)) {
    const auto result = document.load_buffer(text.data(), text.size());
    if (result) return;
    Report(GetPlace(result.offset), result.description());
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
