#include "game/board/model/IBoardHost.h"

#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {
namespace {

IBoardHost* chosen = nullptr;

}  // namespace

IBoardHost* IBoardHost::Get() {
    if (chosen) return chosen;
    const auto host = DataFramework::Find<IBoardHost>();
    return host ? &*host : nullptr;
}

void IBoardHost::Set(IBoardHost* host) { chosen = host; }

}  // namespace Corvex::Zuzivaz
