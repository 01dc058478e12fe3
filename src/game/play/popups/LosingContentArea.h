#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/play/popups/LosingContent.h"

namespace Corvex::Zuzivaz {

// One thing that goes with a lost level.
class LostItem : public Engine::Component {
public:
    void Show(const std::string& sprite, int amount);   // without a number if it is 0
    const Engine::Handle<Engine::Image>& GetIcon() const { return icon; }
    void PlayLose();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::Text> numberText;
    Engine::Handle<Engine::Animator> lostAnimator;
};

// Shows what a player loses, or has just lost, with a level. All of it comes from events; while none runs there is nothing.
class LosingContentArea : public Engine::Component {
public:
    struct Item {
        std::string sprite;
        int amount = 0;           // none: it has no number
        bool isProgress = true;   // which one is asked about twice
        std::function<void(const Engine::Handle<Engine::Image>& icon)> dress = {};   // in the look of the event's skin
    };
    static std::vector<Item> GetItems(const LosingContent& content);
    static int GetFirstRowCount(int count);   // how many stand in the upper row

    void Prepare(const LosingContent& content, bool isFailPu);   // the latter takes them away before one's eyes
    bool IsEmpty() const { return items.empty(); }
    bool HasProgress() const { return hasProgress; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<LostItem> itemTemplate;
    Engine::Handle<Engine::Transform> firstRow, secondRow;
    std::vector<Engine::Handle<LostItem>> items;
    bool hasProgress = false;
};

}  // namespace Corvex::Zuzivaz
