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

// Draws what lessons show above the game: a speech bubble, an arrow, and a mask that darkens the screen. Also blocks touches that
// the current lesson doesn't allow.
//
// "Lifted" objects are drawn above the mask, so that they stay bright. A second camera draws them, with the position and zoom of
// their usual camera. So they stay in the same place on the screen.
class FTUEOverlay : public Engine::Component {
    using Object = Engine::Handle<Engine::SceneObject>;

public:
    static FTUEOverlay& GetInstance();   // created on first use, and kept across scenes

    void Begin(const Engine::Object& lesson);   // hides what the previous lesson showed
    void End(const Engine::Object& lesson);     // does nothing if another lesson has begun meanwhile

    FTUEPopup& GetPopup() const { return *popup; }
    FTUEArrow& GetArrow() const { return *arrow; }
    void Darken(bool isDark);
    void Lift(const std::vector<Object>& objects);   // draws the objects above the mask
    void Lower();                                    // undoes all calls of Lift()

    // While there is a target, the player can't tap anything else in the game. AwaitAnyTouch() makes the whole screen the target.
    void SetTarget(Object newTarget);
    Object GetTarget() const { return target; }   // the object that the player has to tap now, or null
    Engine::Handle<Engine::Button> AwaitAnyTouch();
    void TouchAnywhere() { anyTouch->clicked(); }              // simulates the tap that AwaitAnyTouch() waits for
    bool IsTouched(const Engine::SceneObject& object) const;   // whether a finger is on the object, even if something covers it
    void StopWaiting();
    void LetTapsReachTiles() { canTapTilesInBlockedGame = true; }   // lets the player tap tiles, even if the lesson blocks the game

    // If a lesson leads the player to a popup and explains it, the lesson is drawn in front of that popup. Any other popup, such as
    // "Connection lost", covers the lesson until the player closes it.
    void ExpectExplainedPopup() { isExpectingExplainedPopup = true; }   // the lesson explains the next popup that opens
    void StayInFrontOfExplainedPopup();                       // does nothing if ExpectExplainedPopup() wasn't called
    void LetPopupsCoverLesson();                              // the lesson explains no popup any more, not even one that is opening
    bool HasNewPopup() const;                                 // whether a popup is on top that the lesson doesn't explain
    bool IsBehindPopup() const { return isBehindPopup; }      // whether a popup, an ad or another program covers the lesson
    bool CanTouch(const Engine::SceneObject& object) const;   // whether the object is on the screen, and no popup covers it

    // Where the player sees the object, in canvas units from the center of the screen.
    Engine::Rect GetPlace(const Engine::SceneObject& object) const;
    Engine::Rect GetScreen() const;   // the screen without notches, in the units of GetPlace()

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
    void FadeMask();
    void DrawLiftedObjectsAboveMask();
    static Engine::Handle<Engine::Camera> FindCamera(const Engine::SceneObject& object);

    static Engine::Handle<FTUEOverlay> instance;

    Engine::Handle<Engine::Camera> maskCamera, liftCamera, camera;   // `camera` shows the speech bubble and the arrow
    Engine::Handle<Engine::Image> mask;
    Engine::Handle<Engine::Canvas> screen;
    Engine::Handle<Engine::Button> anyTouch;
    Engine::Handle<FTUEPopup> popup;
    Engine::Handle<FTUEArrow> arrow;

    const Engine::Object* currentLesson = nullptr;
    Object target;
    bool canTapTilesInBlockedGame = false;
    bool isDark = false;
    bool isExpectingExplainedPopup = false;
    Object popupBehindLesson;   // the popup that the lesson explains, or null
    bool isBehindPopup = false;

    struct Lifted {
        Object object;
        int originalLayer;
    };
    std::vector<Object> liftedRoots;
    std::vector<Lifted> lifted;
    Engine::Handle<Engine::Camera> cameraBeforeLift;
};

}  // namespace Corvex
