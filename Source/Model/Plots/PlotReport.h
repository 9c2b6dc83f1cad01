#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotItem.h"
#include "Model/Reports/Report.h"

namespace Model::Plots {

/// A report on a plot. Its record adds:
///
///   uuid report | u8 option | f text size | f padding
class PlotReport : public PlotItem {
public:
    enum PropertyId : uint32_t {
        ReportId = 0x310001,
        ReportOptionId = 0x310002,
        TextSizeId = 0x310003,
        PaddingId = 0x310004,

        /// Announced with every change of what the report says.
        ContentChanged = 0x310005,
    };

    explicit PlotReport(Base::Project* project)
        : PlotItem(project, Base::TypeValue::PlotReport, Kind::Report) {}

    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       Base::ChangeFlags flags) override;

    /// A report that isn't there stays pending.
    [[nodiscard]] bool ResolveReferences(const Reading& context) override;

    Base::DocumentNodeReferenceProperty<Reports::Report> report{this, ReportId};
    Base::DocumentProperty<bool> reportOption{this, ReportOptionId};
    Base::DocumentProperty<float> textSize{this, TextSizeId, 10};
    Base::DocumentProperty<float> padding{this, PaddingId, 4}; ///< In points.

private:
    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void CopyContent(const PlotItem& source) override;

    Core::Types::Uuid pendingReport_; ///< Projects store their reports behind their plots.
};

} // namespace Model::Plots
