#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// A border around whatever lies in it. It came with 2021000004.
class PlotFrame : public PlotItem {
public:
    explicit PlotFrame(Base::Project* project) : PlotItem(project, Base::TypeValue::PlotFrame, Kind::Frame) {}

    /// Only its border can be hit.
    bool HitTest(const Area& query, bool contained) const override {
        return contained ? PlotItem::HitTest(query, contained) : IsEdgeHit(query, 0);
    }
    bool CanSerialize(const Writing& context) const override;
};

} // namespace Model::Plots
