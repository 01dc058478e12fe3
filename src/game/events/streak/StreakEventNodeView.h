#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

enum class NodeViewType { Base, Floor, Terrace };

struct NodeViewData {
    int nodeId = 0;
    bool isCheckPoint = false;
    bool containRewards = false;
    bool claimed = false;
    bool isNodeActive = false;   // true if the windows of the floor are lit
    NodeViewType nodeViewType = NodeViewType::Floor;
    Engine::SpriteRef activeFloorAsset;
};

// A part of the lighthouse: the base, a floor or the top.
class StreakEventNodeView : public Engine::Component {
public:
    void Init(const NodeViewData& newData);
    void UpdateUI(const NodeViewData& newData, bool movingUp);
    void LightUp();   // switches the lights of this floor on, with an animation
    int GetNodeId() const { return data.nodeId; }
    float GetPictureHeight() const;

    CommandLibrary::CommandDelegate PlayReward() const;
    CommandLibrary::CommandDelegate PlayCheckPoint() const;
    CommandLibrary::CommandDelegate ShowClaimed() const;

    void Describe(Engine::Fields& fields) override;

private:
    using Part = Engine::Handle<Engine::SceneObject>;

    bool IsFloor() const { return data.nodeViewType == NodeViewType::Floor; }
    const Part& GetGift() const { return IsFloor() ? regularGift : finalGift; }
    const Part& GetCheck() const { return IsFloor() ? regularCheck : finalCheck; }

    Part base, floor, terrace;
    Engine::Handle<Engine::Image> litFloor;
    Part sparks, beam;   // effects: `sparks` when the windows light up, `beam` for the light of the lamp
    Part goldPlate, silverPlate, balcony;
    Part checkpoint;     // a garland, once the player has reached the checkpoint
    Engine::Handle<Engine::Text> floorNumber;
    Part regularGift, regularCheck, finalGift, finalCheck;
    NodeViewData data;
};

}  // namespace Corvex::Zuzivaz
