#pragma once

#include "game/board/model/IBoardHost.h"

namespace Corvex::Zuzivaz {

// A game around the boards that are built while this lives.
struct TestHost : IBoardHost {
    BoardConfiguration configuration;

    explicit TestHost(const BoardConfiguration& configuration = {}) : configuration(configuration) { Set(this); }
    ~TestHost() override { Set(nullptr); }

    BoardConfiguration GetConfiguration() const override { return configuration; }
};

}  // namespace Corvex::Zuzivaz
