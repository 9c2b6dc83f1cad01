#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// Texts on a plot. A line that begins with "#" is a title. Its record adds:
///
///   str text | f text size, title size | f line spacing, paragraph spacing | f padding
///
/// Before 2021000001 it was: str title | f title size | str text | f text size.
class PlotText : public PlotItem {
public:
    enum PropertyId : uint32_t {
        TextId = 0x1B0001,
        TextSizeId = 0x1B0002,
        TitleSizeId = 0x1B0003,
        LineSpacingId = 0x1B0004,
        ParagraphSpacingId = 0x1B0005,
        PaddingId = 0x1B0006,
    };

    explicit PlotText(Base::Project* project) : PlotItem(project, Base::TypeValue::PlotText, Kind::Text) {}

    Base::DocumentProperty<Core::Types::String> text{this, TextId, U""};
    Base::DocumentProperty<float> textSize{this, TextSizeId, 11};
    Base::DocumentProperty<float> titleSize{this, TitleSizeId, 14};
    Base::DocumentProperty<float> lineSpacing{this, LineSpacingId, 1.15f}; ///< In heights of a line.
    Base::DocumentProperty<float> paragraphSpacing{this, ParagraphSpacingId, 0.5f};
    Base::DocumentProperty<float> padding{this, PaddingId, 4}; ///< In points.

private:
    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;

    /// As old projects have it, with their sizes.
    void TakeOldText(const Core::Types::String& title, float storedTitleSize,
                     const Core::Types::String& storedText, float storedTextSize);
};

} // namespace Model::Plots
