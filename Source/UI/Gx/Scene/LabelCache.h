#pragma once

#include "Model/Base/Scenery/LabelDrawing.h"
#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/View/ViewState.h"

#include <array>

namespace UI::Gx {

/// What each view of a plot draws of an object's texts, until something changes.
class LabelCache {
public:
    using LabelDrawing = Model::Base::LabelDrawing;

    // On whatever thread changes the document.

    void Clear() { hasChanged_ = true; }
    /// For each change of the object: a selection leaves its texts alone, and so does its light.
    void NoteChange(uint32_t propertyId) {
        using Model::Base::Object;
        if (propertyId != Object::SelectedId && propertyId != Object::HighlightedId &&
            propertyId != Object::MarkedId && propertyId != Object::LightModelChanged)
            Clear();
    }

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
