#include "game/debug/DebugConsole.h"

#include <deque>
#include <mutex>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

using Engine::LogType;

REGISTER_COMPONENT(DebugConsole)

// The latest lines of the log. The log can add lines on any thread, and the console shows them on the main thread.
struct DebugConsole::Lines {
    static constexpr std::size_t maxLines = 300;
    static constexpr int maxLength = 240;

    std::mutex mutex;
    std::deque<std::string> markup;   // the latest first
    int addedCount = 0;

    // Adds a line to the text of the console: white, or yellow for warnings, or red for errors.
    void Add(const std::string& message, LogType type) {
        const char* color = type == LogType::Log ? "#ffffff" : type == LogType::Warning ? "#ffe07a" : "#ff9a8a";
        const std::string line = Engine::Text::Escape(Extension::StringExtensions::Truncate(message, maxLength));
        const std::lock_guard lock(mutex);
        markup.push_front(fmt::format("<color={}>{}</color>\n", color, line));
        if (markup.size() > maxLines) markup.pop_back();
        ++addedCount;   // tells the console that there is something new to show
    }
};

void DebugConsole::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, text); }

// Collects the lines of the log, which OnUpdate() then shows. A thread may still add a line while the console is destroyed, so the
// listener keeps `lines` alive.
void DebugConsole::OnCreate() {
    lines = std::make_shared<Lines>();
    listener = Engine::Log::AddListener([lines = lines](const std::string& message, const std::string&, LogType type) {
        lines->Add(message, type);
    });
}

void DebugConsole::OnDestroy() { Engine::Log::RemoveListener(listener); }

// Shows the latest lines of the log, if there are new ones.
void DebugConsole::OnUpdate() {
    std::string all;
    {
        const std::lock_guard lock(lines->mutex);
        const bool hasNewLines = shownCount != lines->addedCount;
        if (!hasNewLines) return;
        shownCount = lines->addedCount;
        for (const std::string& line : lines->markup) all += line;
    }
    text->SetText(all);
}

}  // namespace Corvex
