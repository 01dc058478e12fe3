#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/debug/DebugRows.h"

namespace Engine {
class InputField;
}

namespace Corvex {

// Something that segmentation rules can ask about the player. Testers can change most facts.
struct DebugFact {
    // An entry of a fact that is a list, such as the player's purchases.
    struct Entry {
        std::string text;
        std::function<void()> remove;
    };

    std::string name;
    std::string typeLabel;   // only shown beside the name, for example "int"
    std::function<std::string()> read;                     // null for lists, which use getEntries() instead
    std::function<void(const std::string& typed)> set;     // for lists, this adds an entry. Null if the fact can't be changed.
    std::function<void()> reset;
    std::function<std::vector<Entry>()> getEntries;
    // Used instead of `set` if an entry needs a key.
    std::function<void(const std::string& key, const std::string& typed)> setByKey;
};

class DebugSegmentationInfo : public DebugExpandableEntry {
public:
    void SetData(DebugFact newFact);
    void Refresh() override;

    void Set();
    void Reset();

    void Describe(Engine::Fields& fields) override;

private:
    void RefreshAll();   // updates all facts, because they may depend on the one that was changed

    DebugFact fact;
    Engine::Handle<Engine::Text> fieldValueText;
    Engine::Handle<Engine::InputField> keyInputField, setInputField;
    Engine::Handle<Engine::Transform> entries;
};

}  // namespace Corvex
