#pragma once

#include "Core/Windows/DragAndDrop.h"
#include "Model/Base/Document/DocumentNode.h"

namespace UI::Support {

/// One item of a project, on its way to where it is used.
class ItemDragAndDrop : public Core::Windows::DragAndDrop {
public:
    // Its kinds

    static constexpr uint32_t FilterSet = 0x46695365;  ///< "FiSe"
    static constexpr uint32_t PlotStyle = 0x506C5374;  ///< "PlSt"
    static constexpr uint32_t Layer = 0x4C617972;      ///< "Layr"
    static constexpr uint32_t Material = 0x4D617465;   ///< "Mate"
    static constexpr uint32_t Filter = 0x46696C74;     ///< "Filt"
    static constexpr uint32_t Gobo = 0x476F626F;       ///< "Gobo"
    static constexpr uint32_t FrameList = 0x46724C69;  ///< "FrLi"
    static constexpr uint32_t PlotSymbol = 0x506C5379; ///< "PlSy"
    static constexpr uint32_t Patchable = 0x446D7855;  ///< "DmxU": what can follow a universe.

    ItemDragAndDrop(uint32_t kind, Model::Base::DocumentNode& item) : DragAndDrop(kind), item_(&item) {}

    /// Null when it was removed on the way.
    Model::Base::DocumentNode* GetItem() const {
        return item_ && item_.Get()->IsAttached() ? item_.Get() : nullptr;
    }

private:
    const Model::Base::DocumentNodePointer item_;
};

} // namespace UI::Support
