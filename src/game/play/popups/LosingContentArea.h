#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/play/popups/LosingContent.h"

namespace Corvex::Zuzivaz {

// One of the things that a lost level costs the player.
class LostItem : public Engine::Component {
public:
    void Show(const std::string& sprite, int amount);   // if `amount` is 0, no number is shown
    const Engine::Handle<Engine::Image>& GetIcon() const { return icon; }
    void PlayLose();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::Text> numberText;
    Engine::Handle<Engine::Animator> lostAnimator;
};

// Shows what a lost level costs the player, apart from a life. All these things come from events, so the area is empty if no
// event is running.
class LosingContentArea : public Engine::Component {
public:
    struct Item {
        std::string sprite;
        int amount = 0;           // 0 if the item has no number
        bool needsWarning = true;   // whether players who want to give up are warned that they would lose it
        // Changes the icon, for example to the skin of an event.
        std::function<void(const Engine::Handle<Engine::Image>& icon)> adaptIcon = {};
    };
    static std::vector<Item> GetItems(const LosingContent& content);
    static int GetFirstRowCount(int count);   // number of items in the upper row

    void Prepare(const LosingContent& content, bool isLevelLost);
    bool IsEmpty() const { return items.empty(); }
    bool NeedsWarning() const { return needsWarning; }   // true if that applies to any of the items

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<LostItem> itemTemplate;
    Engine::Handle<Engine::Transform> firstRow, secondRow;
    std::vector<Engine::Handle<LostItem>> items;
    bool needsWarning = false;
};

}  // namespace Corvex::Zuzivaz
