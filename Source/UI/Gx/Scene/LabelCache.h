#pragma once

#include "Model/Base/Scenery/LabelDrawing.h"
#include "UI/Gx/Frame/ViewState.h"

#include <array>

namespace UI::Gx {

/// What each view of a plot draws of an object's texts, until something changes.
class LabelCache {
public:
    using LabelDrawing = Model::Base::LabelDrawing;

    /// On whatever thread changes the document.
    void Clear() { hasChanged_ = true; }

    /// The view is one of a plot. `styleVersion` grows whenever a style changes.
    template <typename Make>
    const LabelDrawing& Get(const ViewState& view, uint32_t styleVersion, Make make) {
        if (hasChanged_)
            entries_ = {};
        hasChanged_ = false;
        Entry& entry = entries_[static_cast<size_t>(view.GetPlotView())];
        if (!entry.isValid || entry.style != view.plotStyle || entry.styleVersion != styleVersion)
            entry = {make(), view.plotStyle, styleVersion, true};
        return entry.drawing;
    }

private:
    struct Entry {
        LabelDrawing drawing;
        const Model::Plots::PlotStyle* style = nullptr;
        uint32_t styleVersion = 0;
        bool isValid = false;
    };

    std::array<Entry, 3> entries_;
    bool hasChanged_ = false;
};

} // namespace UI::Gx
