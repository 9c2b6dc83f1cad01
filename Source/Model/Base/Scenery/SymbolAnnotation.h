#pragma once

#include "Model/Base/Scenery/Annotation.h"

namespace Model::Base {

class Symbol;

/// The label of a symbol, beside what is drawn of it: its number, a text, and where it stands.
class SymbolAnnotation : public Annotation {
public:
    static constexpr uint32_t TextChanged = 0x5CF001; ///< Announced, like the next one.
    static constexpr uint32_t CoordinatesChanged = 0x5CF002;

    explicit SymbolAnnotation(Symbol& symbol);

    /// "12, spare". Null when there is nothing to say, for the drawing may have the number in it.
    Core::Types::String GetText() const;

    Core::Types::Composite::Vector3f GetAnchorOffset(const Plots::PlotStyle* style) const override;
    Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView, const Scene* = nullptr) const override {
        return {};
    }
    LabelDrawing GetDrawing(const BoundsRequest& request) const override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

private:
    const Symbol& symbol_;
};

} // namespace Model::Base
