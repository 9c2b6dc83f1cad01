#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/FilterMode.h"
#include "Model/Base/Records/ProjectItem.h"

namespace Model::Base {

/// What can be selected. None of its flags can be undone.
class Selectable : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        SelectedId = 0x2F0001,
        HighlightedId = 0x2F0002,
        MarkedId = 0x2F0003,
    };

    using ProjectItem::ProjectItem;

    bool IsSelected() const { return selected.Get(); }
    bool Matches(FilterMode mode) const;

    DocumentProperty<bool> selected{this, SelectedId};
    DocumentProperty<bool> highlighted{this, HighlightedId};
    DocumentProperty<bool> marked{this, MarkedId}; ///< By an operation that is at work.

    /// Grows with each selection: the order in which objects were selected.
    uint32_t selectionStamp = 0;
};

} // namespace Model::Base
