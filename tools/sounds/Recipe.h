#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

// A part of an instrument's sound: a tone or a band of noise.
struct Partial {
    float frequency = 1;    // relative to the note, or in hertz if isFixed is set
    bool isFixed = false;
    float level = 1;
    float seconds = 0;      // time until an A4 is silent; lower notes ring longer. 0 if the tone lasts as long as the note.
    float octaves = 0;      // width of a band of noise; 0 for a tone
};

struct Instrument {
    std::vector<Partial> partials;
    float attack = 0.002f, release = 0.1f;   // in seconds
};

struct Note {
    const Instrument* instrument;
    float start, length;   // in seconds
    float pitch;           // in semitones; A4 is 69
    float glide;           // semitones by which the pitch changes during the note
    float level;           // volume as a factor
    float pan;             // from -1, left, to 1
};

struct Recipe {
    std::string name;      // for example "board/star_2"
    std::vector<Note> notes;
    float room = 0;        // amount of reverb
    float loop = 0;        // length of a loop in seconds; 0 for other sounds
    std::string kind;      // one of the kinds in Master.cpp
    float level = 0;       // in decibels, compared to other sounds of this kind
};

using Instruments = std::map<std::string, Instrument>;

// Recipes are written as scores. A sound has a list of instruments with their notes:
//
//     <sound name="star" on="D5 F#5 A5">
//         <bell notes="D5+A5 D6" every="0.07" level="-6 0"/>
//         <air notes="D6" at="0.1" every="0.5" glide="12" level="-18"/>
//     </sound>
//
// kind      "tap", "swarm" or "fanfare", which determines how loud the sound is
// on        creates a clip for each of these notes, numbered from 1. The notes below are for the first clip.
// notes     played one after another. "+" plays notes together, "." is silence, "-" holds the last note, and "|" is ignored.
// figure    used instead of `notes`: the tones to play from each chord in `chords`. "1" is the chord's first tone. In a chord with
//           three tones, "4" is the first tone again, an octave higher.
// every     seconds from one note to the next
// at        when the instrument starts
// until     repeats the notes until this time
// glide     semitones by which the pitch changes during each note
// level     in decibels
// pan       from -1 (left) to 1 (right)
// loose     notes start up to this many seconds too early or too late, and vary in loudness
//
// `every`, `level` and `pan` can have two values, for the first and the last note. If there is a `tempo`, times are in beats.
Instruments ReadInstruments(const std::filesystem::path& file);
std::vector<Recipe> ReadRecipes(const std::filesystem::path& file, const Instruments& instruments);
