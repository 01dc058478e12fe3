#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Curve.h"

namespace Engine {

// An animation from assets/animations: clips, states that play clips, and changes between states.
//
//     <animation>
//       <clip name="Open" length="0.4" loops="false">
//         <track target="Panel" field="scale" keys="0 0.6; 0.25 1.08; 0.4 1"/>
//         <track field="CanvasGroup.alpha" keys="0 0 linear; 0.15 1"/>
//         <event at="0.4" call="OnFadedIn"/>
//       </clip>
//       <state name="Opened" clip="Open" speed="1"/>
//       <change from="*" to="Opened" on="Show" seconds="0.1"/>
//     </animation>
//
// A key is a time and a value. The value is one to four numbers (a single number applies to all axes), or a text for
// fields that can't change gradually. The field "active" shows and hides the target.
//
// A change happens when the trigger or flag in "on" is set. For example, on="!IsLow" waits until the flag IsLow isn't
// set. Without "on", the change happens when the clip is over. A change from "*" is possible in any state.
//
// The animation begins with the first state. When its object is shown again later, the animation continues where it
// was. With <animation restartsWhenShown="true">, the animation begins with the first state again.
struct Animation {
    struct Track {
        std::string place;                            // file and line, for error messages
        std::string target, component, field;
        int part = -1;                                // index of the animated number, such as 1 for y; -1 for all numbers
        std::vector<Curve> curves;                    // one for each number, or a single curve for all numbers
        std::vector<std::pair<float, std::string>> texts;
    };
    struct ClipEvent {
        float at;
        std::string call, argument, place;
    };
    struct Clip {
        std::string name;
        float length = 0;
        bool loops = false;
        std::vector<Track> tracks;
        std::vector<ClipEvent> events;
    };
    struct State {
        std::string name, clip;
        float speed = 1;
    };
    struct Change {
        std::string from, to, on;
        bool isNegated = false;                       // true for "!IsLow": the change happens while the flag isn't set
        float seconds = 0;                            // how long the fields blend from their old values to the new clip
    };

    std::vector<Clip> clips;
    std::vector<State> states;
    std::vector<Change> changes;
    bool restartsWhenShown = false;

    const State* FindState(std::string_view name) const;
    const Clip* FindClip(std::string_view name) const;

    static std::shared_ptr<const Animation> Find(const std::string& name);   // cached; null if the file is missing
    static std::shared_ptr<const Animation> Parse(const std::string& text, const std::string& path);
};

}  // namespace Engine
