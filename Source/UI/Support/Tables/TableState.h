#pragma once

#include "Core/Types/Uuid.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/Project/UISettings.h"

namespace UI::Support {

/// How the user has left a table, for the next time that it opens. Kept with the project:
///
///   u32 1 | u32 columns | u32 size, i32 widths ... | u32 size, i32 sort column + 1 | u32 size, uuid rows ...
struct TableState {
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using String = Core::Types::String;
    template <typename T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    static TableState FromTable(PropertyTable& table);
    /// Once it has its rows.
    void ApplyTo(PropertyTable& table) const;

    void Save(Model::Base::UISettings& settings, const String& name) const;
    /// Begins with a width for each column of the table. False, and no change, when nothing was kept for a
    /// table with so many columns.
    bool Load(const Model::Base::UISettings& settings, const String& name);

    ValBuffer<int32_t> columnWidths; ///< For 96 DPI.
    int32_t sortColumn = -1;         ///< None.
    ValBuffer<Core::Types::Uuid> selectedRows{};
};

} // namespace UI::Support
