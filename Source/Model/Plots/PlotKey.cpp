/*
 * Handles the title, text and layer set that legends share. A legend class puts the pieces
 * together into its own record, so it must call these helpers in the same order for writing and
 * reading. Text sizes go through StoredTextSize, which is given the version, and a missing padding
 * is derived from the text size.
 */
#include "Model/Plots/PlotKey.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Plots/StoredTextSize.h"

namespace Model::Plots {

void PlotKey::SerializeTitle(const Writing& context, StreamWriter& writer) const {
    Base::WriteProperty(writer, title);
    StoredTextSize::Write(context, writer, titleSize);
}

void PlotKey::SerializeText(const Writing& context, StreamWriter& writer) const {
    Base::WriteProperty(writer, text);
    StoredTextSize::Write(context, writer, textSize);
    if (context.version >= StoredTextSize::FirstVersionInPoints)
        Base::WriteProperty(writer, padding);
}

void PlotKey::DeserializeTitle(const Reading& context, StreamReader& reader) {
    Base::ReadProperty(reader, title);
    StoredTextSize::Read(context, reader, titleSize);
}

void PlotKey::DeserializeText(const Reading& context, StreamReader& reader) {
    Base::ReadProperty(reader, text);
    // Half the text size stands in for the padding that older records lack, 5 for a text of 10;
    // newer records overwrite it next.
    padding.Store(StoredTextSize::Read(context, reader, textSize) / 2);
    if (context.version >= StoredTextSize::FirstVersionInPoints)
        Base::ReadProperty(reader, padding);
}

void PlotKey::DeserializeContent(Reading& context, const BlockTree& block) {
    Core::Types::Uuid identity;
    block.GetUuid(context, U"LayerSet", identity);
    // The set is looked up at once, so the project must hold its filter sets by then.
    layerSet.Store(GetProject()->filterSets.Find(identity));
    Base::ReadProperty(context, block, U"Title", title);
    StoredTextSize::Read(context, block, U"TitleSize", 11, titleSize);
    Base::ReadProperty(context, block, U"Text", text);
    padding.Store(StoredTextSize::Read(context, block, U"TextSize", 8, textSize) / 2);
}

void PlotKey::CopyContent(const PlotItem& source) {
    const auto& key = static_cast<const PlotKey&>(source);
    Base::CopyFields(key, *this)(&PlotKey::title, &PlotKey::titleSize, &PlotKey::text, &PlotKey::textSize,
                                 &PlotKey::padding);
    layerSet.Store(FindCounterpart(key.layerSet.Get(), GetProject()->filterSets));
}

} // namespace Model::Plots
