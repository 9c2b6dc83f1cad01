#include "Model/Plots/PlotFrame.h"

#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Plots {

bool PlotFrame::CanSerialize(const Base::ProjectSerializationContext& context) const {
    return context.version >= 2021000004;
}

} // namespace Model::Plots
