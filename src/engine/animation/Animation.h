#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Curve.h"

namespace Engine {

// Clips, the states that play them, and what leads from one state to another: a file of assets/animations.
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
// A key is a time and its value: numbers (one serves for all axes), or a text for fields that can't change gradually.
// The field "active" shows and hides the target. A change happens on a trigger or flag ("!IsLow" when it is down), or
// when the clip is over if it names none; "from" is any state if "*". The first state is where it begins, and begins
// again each time its object appears if the animation "startsAnew"; else it goes on where it was.
struct Animation {
    struct Track {
        std::string place;                            // in the file
        std::string target, component, field;
        int part = -1;                                // of a vector or colour: only this number
        std::vector<Curve> curves;                    // one for each number, or one for all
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
        bool isDown = false;                          // on a flag that is not set
        float seconds = 0;
    };

    std::vector<Clip> clips;
    std::vector<State> states;
    std::vector<Change> changes;
    bool startsAnew = false;

    const State* FindState(std::string_view name) const;
    const Clip* FindClip(std::string_view name) const;

    static std::shared_ptr<const Animation> Find(const std::string& name);   // loaded once; none if it is missing
    static std::shared_ptr<const Animation> Parse(const std::string& text, const std::string& path);
};

}  // namespace Engine
