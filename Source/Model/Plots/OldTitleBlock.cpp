/*
 * Turns a stored title block into separate texts on a plot. Both Read overloads fill a temporary
 * block, one from a stream and one from a tree, and call AddTexts only if no failure is reported,
 * so a broken record leaves no half-read block on the page. AddTexts lays out the cells as
 * fractions of the block, and AddText scales each one and hands it to the plot.
 */
#include "Model/Plots/OldTitleBlock.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotText.h"

namespace Model::Plots {

using Core::GetPhrase;
using Core::IO::BlockTree;
using Core::Types::String;
using Reading = Base::ProjectDeserializationContext;

/// Its place is a part of the block.
struct OldTitleBlock::Cell {
    Vector2f corner;
    Vector2f size;
    String title;
    String text;
};

void OldTitleBlock::Read(Reading& context, Core::IO::StreamReader& reader, Plot& plot) {
    OldTitleBlock block;
    block.position_ = reader.Read<Vector2f>();
    block.size_ = reader.Read<Vector2f>();
    block.zOrder_ = reader.Read<uint32_t>();
    // Read only to move on to the colours; the value isn't kept.
    reader.Read<uint8_t>();
    block.foreground_ = Base::ReadColor(reader);
    block.background_ = Base::ReadColor(reader);
    block.documentName_ = reader.ReadString();
    block.description_ = reader.ReadString();
    if (!context.IsFailed() && !reader.IsFailed())
        block.AddTexts(plot);
}

bool OldTitleBlock::Read(Reading& context, const BlockTree& tree, Plot& plot) {
    if (tree.GetName() != U"PlotHeader")
        return false;
    OldTitleBlock block;
    tree.GetValue(context, U"Position", block.position_);
    tree.GetValue(context, U"Size", block.size_);
    // A block without an order goes above the items that the plot has by now.
    if (!tree.GetValue(context, U"ZOrder", block.zOrder_))
        block.zOrder_ = plot.GetNextZOrder();
    tree.GetUInt32(context, U"ForegroundColor", block.foreground_.value);
    tree.GetUInt32(context, U"BackgroundColor", block.background_.value);
    tree.GetString(context, U"DocumentName", block.documentName_);
    tree.GetString(context, U"LargeDescription", block.description_);
    // Both names fill the same field, so a value under Description replaces one under
    // LargeDescription.
    tree.GetString(context, U"Description", block.description_);
    if (!context.IsFailed())
        block.AddTexts(plot);
    // Means that the name matched; a failure shows only in the context.
    return true;
}

void OldTitleBlock::AddTexts(Plot& plot) const {
    // The cell without a title is the description. The $(...) parts are stored as they stand, not
    // filled in here.
    const Cell cells[] = {
        {{0, 0}, {0.52f, 0.25f}, GetPhrase(U"Project", U"ProjectName"), U"$(ProjectName)"},
        {{0, 0.25f}, {0.36f, 0.25f}, GetPhrase(U"Project", U"ProjectLocation"), U"$(ProjectLocation)"},
        {{0.36f, 0.25f}, {0.16f, 0.25f}, GetPhrase(U"Project", U"ProjectDate"), U"$(ProjectDate)"},
        {{0, 0.5f}, {0.52f, 0.25f}, GetPhrase(U"Project", U"ClientName"), U"$(ClientName)"},
        {{0, 0.75f}, {0.36f, 0.25f}, GetPhrase(U"Project", U"DrawingAuthor"), U"$(DrawingAuthor)"},
        {{0.36f, 0.75f}, {0.16f, 0.25f}, GetPhrase(U"Project", U"DrawingVersion"), U"$(DrawingVersion)"},
        {{0.52f, 0}, {0.48f, 0.75f}, {}, description_},
        {{0.52f, 0.75f}, {0.24f, 0.25f}, GetPhrase(U"PlotItem", U"HeaderFileName"), U"$(FileName)"},
        {{0.76f, 0.75f}, {0.24f, 0.25f}, GetPhrase(U"PlotItem", U"HeaderDocumentName"), documentName_},
    };
    for (const Cell& cell : cells)
        AddText(plot, cell);
}

void OldTitleBlock::AddText(Plot& plot, const Cell& cell) const {
    const bool isDescription = cell.title.IsNull();
    const float lineHeight = size_.y / 4 - 3 * PlotItem::Point;
    auto text = std::make_unique<PlotText>(plot.GetProject());
    // In a block 0.2 wide and 0.04 high, the corner {0.52, 0.75} lies 0.104 along x and 0.03 along
    // y from the block's position.
    text->position.Store(position_ + Vector2f{cell.corner.x * size_.x, cell.corner.y * size_.y});
    text->size.Store({cell.size.x * size_.x, cell.size.y * size_.y});
    text->zOrder.Store(zOrder_);
    text->foregroundColor.Store(foreground_);
    text->borderColor.Store(foreground_);
    text->backgroundColor.Store(background_);
    text->text.Store(isDescription ? cell.text : Core::Types::Format(U"#{0}\r\n{1}", cell.title, cell.text));
    // In points: a quarter of the line less a hundredth, and the rest of it; descriptions 13 % of the block.
    text->titleSize.Store(lineHeight * 701.5748f);
    // The factors for title and text are 0.2475 and 0.7425 times the 2834.6457 points of a metre,
    // so both lines together take up 0.99 of lineHeight. A description in a block 0.04 high gets
    // 14.74 points.
    text->textSize.Store(isDescription ? size_.y * 368.50394f : lineHeight * 2104.7246f);
    text->lineSpacing.Store(1);
    text->paragraphSpacing.Store(0);
    text->padding.Store(isDescription ? 4 : 1.5f);
    plot.items.AppendWithoutUndo(std::move(text));
}

} // namespace Model::Plots
