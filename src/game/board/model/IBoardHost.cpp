#include "game/board/model/IBoardHost.h"

#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {
namespace {

IBoardHost* testHost = nullptr;

}  // namespace

IBoardHost* IBoardHost::Get() {
    if (testHost) return testHost;
    const auto host = DataFramework::Find<IBoardHost>();
    return host ? &*host : nullptr;
}

void IBoardHost::Set(IBoardHost* host) { testHost = host; }

}  // namespace Corvex::Zuzivaz
