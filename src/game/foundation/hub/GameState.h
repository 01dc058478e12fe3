#pragma once

namespace Corvex {

// What triggers of offers and events may be given. It says nothing yet; the state of a board is Zuzivaz::GameState.
struct GameState {};

}  // namespace Corvex
