/*
 * Measures how long a sorted property table takes to add, select and remove many rows, without a
 * real screen. Universes holds the window, the table and the number of rows, and the benchmarks
 * call its steps in turn. Work that only prepares the next round is kept out of the time by
 * pausing.
 */
#include "Core/Windows/Controls/PropertyTable.h"

#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Windows/MemoryDisplay.h"

#include <benchmark/benchmark.h>

namespace Core::Windows::Controls {
namespace {

using Types::Uuid;

class Row : public PropertyTableRow {
public:
    // The id follows from the number alone, so Select can find rows without having them. The
    // factor scatters the names: 1 gives 5881 and 2 gives 3553. As 8209 is prime, names don't
    // repeat up to 8192 rows, and rows arrive out of order.
    explicit Row(int32_t number)
        : id_(Uuid::CreateNameBased({}, static_cast<uint32_t>(number))),
          name_(U"Name", Types::Format(U"Universe {0}", number * 5881 % 8209), this),
          number_(U"Number", number, 0, 0, this) {}

    Uuid GetId() const override { return id_; }
    Types::Property* GetProperty(int32_t column) const override {
        return column == 0 ? static_cast<Types::Property*>(&name_) : &number_;
    }

private:
    Uuid id_;
    // Mutable, because GetProperty is const but hands out properties that can be changed.
    mutable Types::StringProperty name_;
    mutable Types::IntProperty number_;
};

/// What the universes pane does with its rows, each time for as many as the argument says.
class Universes {
public:
    Universes(benchmark::State& state) : count_(static_cast<int32_t>(state.range(0))) {
        table->Move({}, {600, 400});
        table->SetColumns({{U"Name", 100}, {U"Number", 100}}, true);
        table->SortByColumn(0);
        window_->Show();
    }

    void Add() {
        table->BeginUpdate();
        for (int32_t number = 1; number <= count_; ++number)
            table->AddRow(std::make_unique<Row>(number));
        table->EndUpdate();
    }
    void Select() {
        std::vector<Uuid> ids;
        for (int32_t number = 1; number <= count_; ++number)
            ids.push_back(Uuid::CreateNameBased({}, static_cast<uint32_t>(number)));
        table->SelectRowsById(ids);
    }
    void RemoveSelected() {
        table->BeginUpdate();
        // Rows are removed while the table is still going through its selection.
        table->ForEachSelectedRow([this](PropertyTableRow& row) { table->RemoveRow(row); });
        table->EndUpdate();
    }

private:
    int32_t count_;
    // Comes before the window and the table, which are made in it.
    WindowSystem system_{std::make_unique<Platform::Windows::MemoryDisplay>()};
    Window* window_ = Window::Create(std::make_unique<Window>(), {}, U"", 0, 0, 0, 600, 400);

public:
    PropertyTable* table = PropertyTable::Create(*window_, nullptr);
};

void AddRowsToASortedTable(benchmark::State& state) {
    Universes universes(state);
    for (auto _ : state) {
        universes.Add();
        // The table must be empty for the next round, but emptying it isn't measured.
        state.PauseTiming();
        universes.table->RemoveAllRows();
        state.ResumeTiming();
    }
}

void SelectRows(benchmark::State& state) {
    Universes universes(state);
    universes.Add();
    for (auto _ : state) {
        universes.Select();
        // Clearing the selection is part of the measured time.
        universes.table->SelectRowsById({});
    }
}

void RemoveSelectedRows(benchmark::State& state) {
    Universes universes(state);
    for (auto _ : state) {
        state.PauseTiming();
        // Each round needs new rows, since the last one has removed them.
        universes.Add();
        universes.Select();
        state.ResumeTiming();
        universes.RemoveSelected();
    }
}

// Eight times the rows: time that grows evenly rises about eightfold, quadratic time 64-fold.
BENCHMARK(AddRowsToASortedTable)->Arg(1024)->Arg(8192)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectRows)->Arg(1024)->Arg(8192)->Unit(benchmark::kMillisecond);
BENCHMARK(RemoveSelectedRows)->Arg(1024)->Arg(8192)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Core::Windows::Controls
