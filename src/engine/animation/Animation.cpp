#include "engine/animation/Animation.h"

#include <algorithm>
#include <map>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "engine/platform/Resources.h"

namespace Engine {
namespace {

class AnimationReader {
public:
    AnimationReader(const std::string& text, const std::string& path) : file(text, path) {}

    // An animation has clips, states that play clips, and changes between states.
    std::shared_ptr<const Animation> Read() {
        animation->restartsWhenShown = file.GetRoot().attribute("restartsWhenShown").as_bool();
        for (const auto& element : file.GetRoot().children("clip")) ReadClip(element);
        for (const auto& element : file.GetRoot().children("state")) ReadState(element);
        for (const auto& clip : animation->clips) {   // clips that no state uses get a state with the same name
            if (std::ranges::count(animation->states, clip.name, &Animation::State::clip) > 0) continue;
            animation->states.push_back({clip.name, clip.name});
        }
        for (const auto& element : file.GetRoot().children("change")) ReadChange(element);
        return animation;
    }

private:
    using Element = pugi::xml_node;
    using Numbers = std::vector<std::vector<Curve::Key>>;   // a list of keys for x, a list of keys for y, and so on

    // Reads a clip. It consists of tracks, which change fields of objects over time, and of events, which call methods.
    void ReadClip(const Element& element) {
        Animation::Clip& clip = animation->clips.emplace_back();
        clip.name = element.attribute("name").value();
        clip.loops = element.attribute("loops").as_bool();
        for (const auto& each : element.children("track")) {
            const Animation::Track& track = clip.tracks.emplace_back(ReadTrack(each));
            for (const auto& curve : track.curves) clip.length = std::max(clip.length, curve.GetDuration());
            for (const auto& [time, text] : track.texts) clip.length = std::max(clip.length, time);
        }
        for (const auto& event : element.children("event")) {
            clip.events.push_back({event.attribute("at").as_float(), event.attribute("call").value(),
                                   event.attribute("argument").value(), file.GetPlace(event)});
            clip.length = std::max(clip.length, clip.events.back().at);
        }
        std::ranges::sort(clip.events, {}, &Animation::ClipEvent::at);
        clip.length = element.attribute("length").as_float(clip.length);   // by default, the clip ends with its last key or event
    }

    // Reads a track of an animation, which changes one field of an object over time, for example its scale. The track consists of
    // keys. Each key says which value the field has at a certain time: "0 0.6; 0.25 1.08; 0.4 1".
    Animation::Track ReadTrack(const Element& element) {
        Animation::Track track{.place = file.GetPlace(element), .target = element.attribute("target").value()};
        ReadFieldName(element.attribute("field").value(), track);
        Numbers keysOfEachNumber;
        for (const auto key : Split(element.attribute("keys").value(), ';')) {
            if (key.empty()) continue;   // for example after the last semicolon
            const bool isValid = ReadKey(key, keysOfEachNumber, track);
            if (!isValid) file.Report(element, fmt::format("invalid key \"{}\"", key));
        }
        for (auto& keys : keysOfEachNumber) track.curves.emplace_back(std::move(keys));
        return track;
    }

    // Finds out which field a track changes, and stores it in the track. The name can begin with the component that has the field,
    // and end with a single number of it. For example, "Image.color.a" only changes the opacity in the colour of an Image.
    static void ReadFieldName(std::string_view name, Animation::Track& track) {
        constexpr std::string_view numberNames[] = {"x", "y", "z", "w", "r", "g", "b", "a"};
        if (const auto lastDot = name.rfind('.'); lastDot != name.npos) {
            const auto found = std::ranges::find(numberNames, name.substr(lastDot + 1));
            if (found != std::end(numberNames)) {
                track.part = static_cast<int>(found - numberNames) % 4;   // r is the first number of a colour, like x of a position
                name = name.substr(0, lastDot);
            }
        }
        if (const auto firstDot = name.find('.'); firstDot != name.npos) {
            track.component = name.substr(0, firstDot);
            name = name.substr(firstDot + 1);
        }
        track.field = name;
    }

    // Reads a key of an animation. It says which value a field has at a certain time. For example, "0.25 1.08 2 linear" means that
    // x is 1.08 and y is 2 after 0.25 seconds. Each of these numbers is added to its own list, because x and y get separate curves.
    // Fields such as sprites have a text instead of numbers. Returns false if the key is invalid.
    static bool ReadKey(std::string_view key, Numbers& keysOfEachNumber, Animation::Track& track) {
        const auto space = key.find(' ');
        float time = 0;
        const bool hasTime = space != key.npos && ReadNumbers(key.substr(0, space), &time, 1);
        if (!hasTime) return false;

        const std::string_view value = Trim(key.substr(space));
        // The last word can say how the field changes until the next key. Without it, the field changes smoothly.
        constexpr std::string_view linear = "linear", step = "step";
        std::string_view numbersText = value;
        auto interpolation = Curve::Key::Interpolation::Smooth;
        if (value.ends_with(linear)) {
            interpolation = Curve::Key::Interpolation::Linear;
            numbersText.remove_suffix(linear.size());
        } else if (value.ends_with(step)) {
            interpolation = Curve::Key::Interpolation::Step;
            numbersText.remove_suffix(step.size());
        }
        numbersText = Trim(numbersText);

        constexpr int maxCount = 4;   // a colour has four numbers
        const int count = 1 + static_cast<int>(std::ranges::count(numbersText, ' '));
        float numbers[maxCount] = {};
        const bool isText = count > maxCount || !ReadNumbers(numbersText, numbers, count);
        if (isText) {
            track.texts.emplace_back(time, value);
            return true;
        }
        keysOfEachNumber.resize(std::max<std::size_t>(keysOfEachNumber.size(), count));
        for (int i = 0; i < count; ++i) keysOfEachNumber[i].push_back({time, numbers[i], interpolation});
        return true;
    }

    // Reads a state, which plays a clip. Without the attribute `clip`, that is the clip with the state's name. If there is no such
    // clip, the state only waits, for example <state name="Hidden"/>.
    void ReadState(const Element& element) {
        const std::string name = element.attribute("name").value();
        const auto clip = element.attribute("clip");
        animation->states.push_back({name, clip.as_string(name.c_str()), element.attribute("speed").as_float(1)});
        if (clip && !animation->FindClip(clip.value()))
            file.Report(element, fmt::format("there is no clip {}", clip.value()));
    }

    // Reads a change between two states. It happens when a flag such as on="IsLow" is set, or isn't set (on="!IsLow"). Without
    // `on`, it happens when the clip is over.
    void ReadChange(const Element& element) {
        Animation::Change change{.from = element.attribute("from").as_string("*"),
                                 .to = element.attribute("to").value(),
                                 .on = element.attribute("on").value(),
                                 .seconds = element.attribute("seconds").as_float()};
        change.isNegated = change.on.starts_with('!');
        if (change.isNegated) change.on.erase(0, 1);
        for (const std::string& state : {change.from, change.to}) {
            const bool standsForAllStates = state == "*";   // from="*": the change can happen in any state
            if (!standsForAllStates && !animation->FindState(state))
                file.Report(element, fmt::format("there is no state {}", state));
        }
        animation->changes.push_back(std::move(change));
    }

    const AuthoredXml file;
    std::shared_ptr<Animation> animation = std::make_shared<Animation>();
};

}  // namespace

const Animation::State* Animation::FindState(std::string_view name) const {
    const auto found = std::ranges::find(states, name, &State::name);
    return found == states.end() ? nullptr : &*found;
}

const Animation::Clip* Animation::FindClip(std::string_view name) const {
    const auto found = std::ranges::find(clips, name, &Clip::name);
    return found == clips.end() ? nullptr : &*found;
}

std::shared_ptr<const Animation> Animation::Parse(const std::string& text, const std::string& path) {
    return AnimationReader(text, path).Read();
}

// Returns an animation from assets/animations. Reads its file when it is used for the first time. Returns null if the file is
// missing.
std::shared_ptr<const Animation> Animation::Find(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const Animation>> loaded;
    const auto [known, isNew] = loaded.try_emplace(name);
    if (isNew) {
        const std::string path = "animations/" + name + ".xml";
        if (const auto text = Resources::ReadText(path)) {
            known->second = Parse(*text, path);
        } else {
            Log::Error("{} is missing", path);
        }
    }
    return known->second;
}

}  // namespace Engine
