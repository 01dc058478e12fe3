#pragma once

namespace Corvex::Zuzivaz {

// The screens for which there is help.
enum class HelpPuType { None, PlayPu, WinPu, InGame, Social, PiggyBank };

}  // namespace Corvex::Zuzivaz
