#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/debug/DebugRows.h"

namespace Engine {
class InputField;
}

namespace Corvex {

// What segmentation rules ask about the player, and how a tester changes it.
struct DebugFact {
    struct Entry {   // of a list
        std::string text;
        std::function<void()> remove;
    };

    std::string name, type;
    std::function<std::string()> read;                     // lists have entries instead
    std::function<void(const std::string& typed)> set;     // or adds it to the list; none: it follows from others
    std::function<void()> reset;
    std::function<std::vector<Entry>()> getEntries;
    std::function<void(const std::string& key, const std::string& typed)> setByKey;   // in place of `set`
};

class DebugSegmentationInfo : public DebugExpandableEntry {
public:
    void SetData(DebugFact newFact);
    void Refresh() override;

    void Set();
    void Reset();

    void Describe(Engine::Fields& fields) override;

private:
    void RefreshAll();   // others may follow from it

    DebugFact fact;
    Engine::Handle<Engine::Text> fieldValueText;
    Engine::Handle<Engine::InputField> keyInputField, setInputField;
    Engine::Handle<Engine::Transform> entries;
};

}  // namespace Corvex
