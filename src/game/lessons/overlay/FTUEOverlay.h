#pragma once

#include <unordered_map>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/lessons/overlay/FTUEArrow.h"
#include "game/lessons/overlay/FTUEPopup.h"

namespace Corvex {

class PopupBase;

// What tutorials show above all else: somebody who speaks, an arrow, and a darkness out of which only what matters stands. It
// also sees to it that only what they allow answers a touch.
//
// Things are lifted out of the darkness by a camera of their own, which looks as the one that showed them. So they stay where
// they are in the tree, and neither move nor change their size: on the map, in a popup, on a board that is zoomed.
class FTUEOverlay : public Engine::Component {
    using Object = Engine::Handle<Engine::SceneObject>;

public:
    static FTUEOverlay& GetInstance();   // made on first use, and kept across scenes

    void Begin(const Engine::Object& lesson);   // what the last one left is gone
    void End(const Engine::Object& lesson);     // unless another has begun

    FTUEPopup& GetPopup() const { return *popup; }
    FTUEArrow& GetArrow() const { return *arrow; }
    void Darken(bool isDark);
    void Lift(const std::vector<Object>& objects);
    void Lower();   // all of them

    // Who answers: one object alone; the whole screen, as one button; or the board's tiles besides what else may.
    void SetTarget(Object newTarget);
    Object GetTarget() const { return target; }   // none: the player need not touch anything, or only tiles
    Engine::Handle<Engine::Button> AwaitAnyTouch();
    void TouchAnywhere() { anyTouch->clicked(); }   // for a button that does no more
    bool IsTouched(const Engine::SceneObject& object) const;   // there is a finger, whatever lies above it
    void StopWaiting();
    void SetTilesAnswer(bool doAnswer) { doTilesAnswer = doAnswer; }

    // A popup that the player was led to belongs to the lesson. One that comes after it has stayed there, as when the network is
    // lost, is nothing that it knows of: he has to deal with that first.
    void GoOn() { isOnItsWay = true; }
    void StayHere();
    void StayOnBoard();   // where none belongs to it: one that he has asked for in the same moment comes first, too
    bool HasNewPopup() const;
    bool IsBehindPopup() const { return isBehindPopup; }   // or a partner's screen, and waits until that has gone
    bool CanTouch(const Engine::SceneObject& object) const;   // it is on the screen, and no popup lies above it

    // Where something is seen, in units of this screen from its middle.
    Engine::Rect GetPlace(const Engine::SceneObject& object) const;
    Engine::Rect GetScreen() const;   // without notches

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

private:
    bool IsLiftedOverPopup() const;
    bool MayAnswer(const Engine::SceneObject& object) const;
    void GiveWayToPopups();
    static Engine::Handle<Engine::Camera> FindCamera(const Engine::SceneObject& object);

    static Engine::Handle<FTUEOverlay> instance;

    Engine::Handle<Engine::Camera> maskCamera, liftCamera, camera;
    Engine::Handle<Engine::Image> mask;
    Engine::Handle<Engine::Canvas> screen;
    Engine::Handle<Engine::Button> anyTouch;
    Engine::Handle<FTUEPopup> popup;
    Engine::Handle<FTUEArrow> arrow;

    const Engine::Object* owner = nullptr;
    Object target;
    bool doTilesAnswer = false;
    bool isDark = false;
    bool isOnItsWay = false;
    Object ownPopup;              // on top where it stays
    bool isBehindPopup = false;

    struct Lifted {
        Object object;
        int layer;   // that it belongs to
    };
    std::vector<Object> liftedRoots;
    std::vector<Lifted> lifted;
    Engine::Handle<Engine::Camera> liftedFrom;
};

}  // namespace Corvex
