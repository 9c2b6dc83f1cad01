/*
 * Answers that a frame can be saved for target versions from 2021000004 on, that one included.
 */
#include "Model/Plots/PlotFrame.h"

#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Plots {

namespace Since {
constexpr uint32_t Frames = 2021000004;
} // namespace Since

bool PlotFrame::CanSerialize(const Writing& context) const {
    return context.version >= Since::Frames;
}

} // namespace Model::Plots
