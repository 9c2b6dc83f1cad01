#pragma once

#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/View/ViewState.h"

#include <array>

namespace UI::Gx {

/// What each view of a plot makes of an object, as it is drawn or of its texts, until something changes.
template <typename Drawing>
class PlotCache {
public:
    // On whatever thread changes the document.

    void Clear() { hasChanged_ = true; }
    /// For each change of an object with texts: a selection leaves them alone, and so does its light.
    void NoteChange(uint32_t propertyId) {
        using Model::Base::Object;
        if (propertyId != Object::SelectedId && propertyId != Object::HighlightedId &&
            propertyId != Object::MarkedId && propertyId != Object::LightModelChanged)
            Clear();
    }

    /// The view is one of a plot. `styleVersion` grows whenever a style changes.
    template <typename Make>
    const Drawing& Get(const ViewState& view, uint32_t styleVersion, Make make) {
        if (hasChanged_)
            entries_ = {};
        hasChanged_ = false;
        Entry& entry = entries_[static_cast<size_t>(view.GetPlotView())][view.isWireframe];
        if (!entry.isValid || entry.style != view.plotStyle || entry.styleVersion != styleVersion)
            entry = {make(), view.plotStyle, styleVersion, true};
        return entry.drawing;
    }

private:
    struct Entry {
        Drawing drawing;
        const Model::Plots::PlotStyle* style = nullptr;
        uint32_t styleVersion = 0;
        bool isValid = false;
    };

    std::array<std::array<Entry, 2>, 3> entries_; ///< of each view: with all faces, and as wireframe
    bool hasChanged_ = false;
};

} // namespace UI::Gx
