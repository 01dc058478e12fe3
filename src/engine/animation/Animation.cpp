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
        clip.length = element.attribute("length").as_float(clip.length);
    }

    // Reads a track, which changes a field over time. Examples for fields are "scale", "CanvasGroup.alpha" (with its component) and
    // "Image.color.a" (only one of its numbers).
    Animation::Track ReadTrack(const Element& element) {
        Animation::Track track{.place = file.GetPlace(element),
                               .target = element.attribute("target").value(),
                               .field = element.attribute("field").value()};
        constexpr std::string_view parts[] = {"x", "y", "z", "w", "r", "g", "b", "a"};
        if (const auto dot = track.field.rfind('.'); dot != std::string::npos) {
            const auto part = std::ranges::find(parts, std::string_view(track.field).substr(dot + 1));
            if (part != std::end(parts)) {
                track.part = static_cast<int>(part - parts) % 4;   // r is the first number, like x
                track.field.resize(dot);
            }
        }
        if (const auto dot = track.field.find('.'); dot != std::string::npos) {
            track.component = track.field.substr(0, dot);
            track.field.erase(0, dot + 1);
        }

        Numbers keysOfEachNumber;
        for (const auto key : Split(element.attribute("keys").value(), ';')) {
            if (!key.empty() && !ReadKey(key, keysOfEachNumber, track))
                file.Report(element, fmt::format("invalid key \"{}\"", key));
        }
        for (auto& keys : keysOfEachNumber) track.curves.emplace_back(std::move(keys));
        return track;
    }

    // Reads a key such as "0.25 1.08 1.08 linear": a time, then one to four numbers, and optionally "linear" or "step". Adds each
    // number to its own list of keys. Anything else after the time is a text, which is added to the texts of the track. Returns
    // false if the key doesn't begin with a time and a space.
    static bool ReadKey(std::string_view text, Numbers& keysOfEachNumber, Animation::Track& track) {
        const auto space = text.find(' ');
        float time = 0;
        if (space == text.npos || !ReadNumbers(text.substr(0, space), &time, 1)) return false;

        const std::string_view wholeValue = Trim(text.substr(space));
        std::string_view numbersText = wholeValue;   // without "linear" or "step"
        auto interpolation = Curve::Key::Interpolation::Smooth;
        for (auto [word, wordInterpolation] :
             {std::pair("linear", Curve::Key::Interpolation::Linear), std::pair("step", Curve::Key::Interpolation::Step)}) {
            if (!wholeValue.ends_with(word)) continue;
            interpolation = wordInterpolation;
            numbersText = Trim(wholeValue.substr(0, wholeValue.rfind(word)));
        }
        const int count = 1 + static_cast<int>(std::ranges::count(numbersText, ' '));
        float numbers[4] = {};
        const bool isText = count > 4 || !ReadNumbers(numbersText, numbers, count);
        if (isText) {
            track.texts.emplace_back(time, wholeValue);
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
            if (state != "*" && !animation->FindState(state))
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
