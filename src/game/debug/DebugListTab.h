#pragma once

#include <memory>

#include "game/debug/DebugMenuTab.h"
#include "game/debug/DebugRows.h"

namespace Corvex {

// A tab with a list. Its rows are updated when the tab is opened. If the configuration has changed, they are created again,
// because they may refer to its old records.
class DebugListTab : public DebugMenuTab {
public:
    void Refresh() override;
    void HardRefresh() { MakeRows(); }

    void Describe(Engine::Fields& fields) override;

protected:
    virtual void AddRows() = 0;
    void MakeRows();

    template <class Row>
    Row& Add() { return AddDebugRow<Row>(*list); }

private:
    Engine::Handle<Engine::Transform> list;
    std::shared_ptr<const void> configuration;   // that the rows were made for
};

}  // namespace Corvex
