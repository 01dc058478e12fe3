#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

// What rings when an instrument is struck, plucked or blown: a tone or a band of noise.
struct Partial {
    float frequency = 1;    // times that of the note, or in hertz
    bool isFixed = false;   // the latter
    float level = 1;
    float seconds = 0;      // until it is silent, for an A4: lower notes ring longer. 0: as long as the note is held
    float octaves = 0;      // how wide a band of noise is; 0: a tone
};

struct Instrument {
    std::vector<Partial> partials;
    float attack = 0.002f, release = 0.1f;   // seconds
};

struct Note {
    const Instrument* instrument;
    float start, length;   // seconds
    float pitch;           // in semitones, of which A4 is the 69th
    float glide;           // by so many during its length
    float level;           // share
    float pan;             // from -1, left, to 1
};

struct Recipe {
    std::string name;      // "board/star_2"
    std::vector<Note> notes;
    float room = 0;        // how much of the room is heard
    float loop = 0;        // seconds after which it begins again; 0: it doesn't
    std::string kind;      // as Master.cpp knows them
    float level = 0;       // decibels, beside sounds of its kind
};

using Instruments = std::map<std::string, Instrument>;

// Recipes are scores. A sound lists who plays: an instrument, its notes, and how it plays them.
//
//     <sound name="star" on="D5 F#5 A5">
//         <bell notes="D5+A5 D6" every="0.07" level="-6 0"/>
//         <air notes="D6" at="0.1" every="0.5" glide="12" level="-18"/>
//     </sound>
//
// kind      "tap", "swarm" or "fanfare": how loud it has to be
// on        makes one clip for each of these notes, numbered from 1. What is written is the first.
// notes     one after another. "+" sounds together, "." is silence, "-" holds what sounds; bars are for the eye.
// figure    instead of notes: the sound's `chords`, each broken into these of its tones. Those after the last are an
//           octave higher.
// every     seconds from one to the next
// at        when the row begins
// until     repeats it so long
// glide     semitones by which each note moves on its way
// level     decibels
// pan       from -1, left, to 1
// loose     seconds by which a player is early or late, and now louder, now softer
//
// `every`, `level` and `pan` may have two values: from the first note to the last. With a `tempo`, times are in beats.
Instruments ReadInstruments(const std::filesystem::path& file);
std::vector<Recipe> ReadRecipes(const std::filesystem::path& file, const Instruments& instruments);
