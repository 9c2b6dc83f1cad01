#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotItem.h"

#include <memory>

namespace Model::Plots {

/// One page of paperwork. Its record:
///
///   uuid | str name | page settings | f paper width, height | f left, top margin | f right, bottom margin
///        | uuid linked plot | i32 index | u32 count | items ...
///
/// The identity came with 240000007, link and index with 2023000004. The page settings are those of a
/// printer; nobody needs them.
class Plot : public Base::ProjectItem {
public:
    using Vector2f = Core::Types::Composite::Vector2f;

    enum PropertyId : uint32_t {
        NameId = 0x160001,
        PaperSizeId = 0x160002,
        TopLeftMarginSizeId = 0x160003,
        BottomRightMarginSizeId = 0x160004,
        LinkedPlotId = 0x160005,
        IndexId = 0x160006,
        ItemsId = 0x160007,

        /// Announced with every change of the page itself.
        PlotChanged = 0x16F001,
    };
    static constexpr bool IsPageId(uint32_t id) { return PaperSizeId <= id && id <= LinkedPlotId; }

    explicit Plot(Base::Project* project) : ProjectItem(project, Base::TypeValue::Plot) {}

    /// For an item that is to stand above all others.
    uint32_t GetNextZOrder() const;
    void Accept(Base::ProjectVisitor& visitor);

    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;

    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Plot> Deserialize(Base::ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Base::Project* project);
    static std::unique_ptr<Plot> DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& block,
                                                      Base::Project* project);
    /// When all of the project is there. False when something that the page or one of its items refers to
    /// isn't.
    [[nodiscard]] bool ResolveReferences(const Base::ProjectDeserializationContext& context);

    // Sizes in metres

    Base::DocumentProperty<Core::Types::String> name{this, NameId, U""};
    Base::DocumentProperty<Vector2f> paperSize{this, PaperSizeId, {0.42f, 0.297f}};
    Base::DocumentProperty<Vector2f> topLeftMarginSize{this, TopLeftMarginSizeId, {0.01f, 0.01f}};
    Base::DocumentProperty<Vector2f> bottomRightMarginSize{this, BottomRightMarginSizeId, {0.01f, 0.01f}};
    Base::DocumentNodeReferenceProperty<Plot> linkedPlot{this, LinkedPlotId};
    Base::DocumentProperty<int32_t> index{this, IndexId, -1};
    Base::DocumentNodeList<PlotItem> items{this, ItemsId};

private:
    Core::Types::Uuid pendingLinkedPlot_; ///< As read from a project, until all plots are there.
};

} // namespace Model::Plots
