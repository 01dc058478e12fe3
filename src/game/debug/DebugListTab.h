#pragma once

#include <memory>

#include "game/debug/DebugMenuTab.h"
#include "game/debug/DebugRows.h"

namespace Corvex {

// A page with a list. Its rows look again whenever the page is opened, and are made anew when the game document is
// another one: until then they may hold its records.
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
    std::shared_ptr<const void> document;
};

}  // namespace Corvex
