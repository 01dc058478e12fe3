#pragma once

namespace Corvex::Zuzivaz {

// The pages that explain a screen.
enum class HelpPuType { None, PlayPu, WinPu, InGame, Social, PiggyBank };

}  // namespace Corvex::Zuzivaz
