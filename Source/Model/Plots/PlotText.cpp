/*
 * Stores, reads and copies the texts of a plot. From FirstVersionInPoints on, one list of fields
 * serves all three. Older streams and all blocks hold a title apart from the text, and TakeOldText
 * merges the two and converts the sizes.
 */
#include "Model/Plots/PlotText.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Plots/StoredTextSize.h"

namespace Model::Plots {

using Core::Types::String;

namespace {

void ListFields(const auto& fields) {
    fields(&PlotText::text, &PlotText::textSize, &PlotText::titleSize, &PlotText::lineSpacing,
           &PlotText::paragraphSpacing, &PlotText::padding);
}

} // namespace

void PlotText::SerializeContent(Writing& context, StreamWriter& writer) const {
    if (context.version >= StoredTextSize::FirstVersionInPoints)
        return ListFields(Base::WriteFields(context, writer, *this));
    // The title already stands in the text as a line with "#", so its old place stays empty.
    // Reading this back gives the same text, without a second title.
    writer.WriteString(U"");
    StoredTextSize::Write(context, writer, titleSize);
    Base::WriteProperty(writer, text);
    StoredTextSize::Write(context, writer, textSize);
}

void PlotText::DeserializeContent(Reading& context, StreamReader& reader) {
    if (context.version >= StoredTextSize::FirstVersionInPoints)
        return ListFields(Base::ReadFields(context, reader, *this));
    // Each value is read in a statement of its own, as the order in which arguments are evaluated
    // is not fixed.
    const String title = reader.ReadString();
    const auto storedTitleSize = reader.Read<float>();
    const String storedText = reader.ReadString();
    TakeOldText(title, storedTitleSize, storedText, reader.Read<float>());
}

void PlotText::DeserializeContent(Reading& context, const BlockTree& block) {
    String title, storedText = U"";
    float storedTitleSize = 14;
    float storedTextSize = 11;
    block.GetString(context, U"Title", title);
    block.GetValue(context, U"TitleSize", storedTitleSize);
    block.GetString(context, U"Text", storedText);
    block.GetValue(context, U"TextSize", storedTextSize);
    TakeOldText(title, storedTitleSize, storedText, storedTextSize);
}

// Title "Rig" and text "Front" become "#Rig" and "Front" on two lines; without a title, the text
// stays as it is. Old projects say nothing about spacing, so lines get 1 here and not the 1.15 of
// a new text.
void PlotText::TakeOldText(const String& title, float storedTitleSize, const String& storedText,
                           float storedTextSize) {
    text.Store(title.IsNullOrEmpty() ? storedText : Core::Types::Format(U"#{0}\n{1}", title, storedText));
    textSize.Store(storedTextSize * StoredTextSize::OldUnit);
    titleSize.Store(storedTitleSize * StoredTextSize::OldUnit);
    lineSpacing.Store(1);
    paragraphSpacing.Store(0.5f);
    padding.Store(storedTextSize / 2);
}

void PlotText::CopyContent(const PlotItem& source) {
    ListFields(Base::CopyFields(static_cast<const PlotText&>(source), *this));
}

} // namespace Model::Plots
