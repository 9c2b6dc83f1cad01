#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Reports/ReportTable.h"

#include <memory>

namespace Model::Reports {

/// Says what a list of equipment looks like. Its record:
///
///   item | str name | f paper width, height | f left, top margin | f right, bottom margin | str general text
///        | uuid layer set | u8 option | i32 index | u32 count, tables ...
///
/// The sizes came with 2023000001, the option with 2020000005, the index with 2023000004. Before 2020000003
/// there were no tables but four kinds of reports: see `OldReport`.
class Report : public Base::ProjectItem {
public:
    using Vector2f = Core::Types::Composite::Vector2f;

    enum PropertyId : uint32_t {
        NameId = 0x300001,
        PaperSizeId = 0x300002,
        TopLeftMarginSizeId = 0x300003,
        BottomRightMarginSizeId = 0x300004,
        GeneralTextId = 0x300005,
        LayersId = 0x300006,
        OptionId = 0x300007,
        TablesId = 0x300008,
        IndexId = 0x300009,

        /// Announced with every change of what the report says, or how it looks.
        ContentChanged = 0x30F001,
    };
    static constexpr bool IsContentId(uint32_t id) { return NameId <= id && id <= TablesId; }

    explicit Report(Base::Project* project) : ProjectItem(project, Base::TypeValue::Report) {}

    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, Base::ChangeFlags flags) override;

    /// Reports without tables aren't written.
    bool CanSerialize(const Base::ProjectSerializationContext& context) const;
    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Report> Deserialize(Base::ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Base::Project* project);
    static std::unique_ptr<Report> DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block,
                                                        Base::Project* project);

    Base::DocumentProperty<Core::Types::String> name{this, NameId, U""};

    // In metres

    Base::DocumentProperty<Vector2f> paperSize{this, PaperSizeId, {0.21f, 0.297f}};
    Base::DocumentProperty<Vector2f> topLeftMarginSize{this, TopLeftMarginSizeId, {0.015f, 0.01f}};
    Base::DocumentProperty<Vector2f> bottomRightMarginSize{this, BottomRightMarginSizeId, {0.01f, 0.015f}};

    Base::DocumentProperty<Core::Types::String> generalText{this, GeneralTextId, U""};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> layers{this, LayersId}; ///< Null for all.
    Base::DocumentProperty<uint8_t> option{this, OptionId};
    Base::DocumentNodeList<ReportTable> tables{this, TablesId};
    Base::DocumentProperty<int32_t> index{this, IndexId, -1};

private:
    void DeserializeBase(Base::ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
};

} // namespace Model::Reports
