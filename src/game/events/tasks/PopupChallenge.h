#pragma once

#include <map>
#include <vector>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class ChallengeItem;

struct PopupChallengeData : PopupDataBase {
    explicit PopupChallengeData(bool openedInLevelMap) : openedInLevelMap(openedInLevelMap) {}

    bool openedInLevelMap;
};

// Lists the daily tasks whose rewards the player hasn't claimed yet.
class PopupChallenge : public PopupBase {
public:
    void OnFindButtonPressed() { ClosePopup(); }
    static bool GetEnableFind() { return enableFind; }   // false during levels: only the map can show suitable levels

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void FillList();

    static inline bool enableFind = false;

    Engine::Handle<ChallengeItem> itemTemplate;
    Engine::Handle<Engine::Transform> list;
    Engine::Handle<Engine::Text> nextText;   // tells how long it takes until there are new tasks
    Engine::Handle<Engine::SceneObject> allDone;   // replaces the list when it is empty
    std::vector<Engine::Handle<ChallengeItem>> items;
    // The position of each task in the list, by its index in Challenges::dailyChallenges.
    std::map<std::size_t, Engine::Vector3> places;
};

}  // namespace Corvex::Zuzivaz
