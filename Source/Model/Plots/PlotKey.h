#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// What legends have in common. Their property ids differ only in the type.
class PlotKey : public PlotItem {
public:
    enum PropertyIndex : uint32_t {
        TitleIndex = 1,
        TitleSizeIndex = 2,
        LayerSetIndex = 3,
        TextIndex = 5,
        TextSizeIndex = 6,
        PaddingIndex = 7,
    };

    Base::DocumentProperty<Core::Types::String> title{this, GetTypeValue() + TitleIndex, U""};
    Base::DocumentProperty<float> titleSize{this, GetTypeValue() + TitleSizeIndex, 14};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> layerSet{this, GetTypeValue() + LayerSetIndex};
    Base::DocumentProperty<Core::Types::String> text{this, GetTypeValue() + TextIndex, U""};
    Base::DocumentProperty<float> textSize{this, GetTypeValue() + TextSizeIndex, 10};
    Base::DocumentProperty<float> padding{this, GetTypeValue() + PaddingIndex, 5}; ///< In points.

protected:
    using PlotItem::PlotItem;

    // Pieces of their records: str title | f title size, and str text | f text size | f padding. The padding
    // came with 2021000001.

    void SerializeTitle(const Writing& context, StreamWriter& writer) const;
    void SerializeText(const Writing& context, StreamWriter& writer) const;
    void DeserializeTitle(const Reading& context, StreamReader& reader);
    void DeserializeText(const Reading& context, StreamReader& reader);

    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;
};

} // namespace Model::Plots
