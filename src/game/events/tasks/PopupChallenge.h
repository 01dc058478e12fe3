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

// The tasks of the day that are not claimed yet.
class PopupChallenge : public PopupBase {
public:
    void OnFindButtonPressed() { ClosePU(); }
    static bool GetEnableFind() { return enableFind; }   // only the level map can lead to a fitting level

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
    Engine::Handle<Engine::Text> nextText;   // when there are new ones
    std::vector<Engine::Handle<ChallengeItem>> items;
    std::map<std::size_t, Engine::Vector3> places;   // of the tasks
};

}  // namespace Corvex::Zuzivaz
