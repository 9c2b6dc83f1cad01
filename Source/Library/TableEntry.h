#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <memory>

namespace Model::Base {
class Object;
class PlotSymbol;
} // namespace Model::Base

namespace Library {

class Table;

/// One item of a library, as people choose it. It is loaded when it is first needed, and stays. For the main
/// thread.
class TableEntry {
public:
    enum class Kind : uint32_t { Object = 2, PlotSymbol = 7 };

    explicit TableEntry(const Table& table);
    ~TableEntry();

    // Null for another kind, and for an item that can't be read. Take copies for projects.

    const Model::Base::Object* LoadObject();
    const Model::Base::PlotSymbol* LoadPlotSymbol();

    Kind kind{};
    Core::Types::String itemPath;
    Core::Types::Uuid libraryIdentity; ///< All revisions have it.
    uint32_t revision = 0;
    Core::Types::String firstName;
    Core::Types::String secondName;
    uint32_t symbolNumber = 0; ///< Of a plot symbol.

private:
    const Table& table_;
    std::unique_ptr<Model::Base::Object> object_;
    std::unique_ptr<Model::Base::PlotSymbol> symbol_;
};

} // namespace Library
