/*
 * Copies, compares, writes and reads colour filters. They come from two kinds of source: a
 * project's stream, where the form of the colour depends on the context's version, and a block
 * tree, where it depends on the scheme revision in the filter's origin. Either reader fills a new
 * filter and gives null once the context has failed.
 */
#include "Model/Base/Resources/Filter.h"

#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/LibraryTexts.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::XyyColor;

namespace {

// Blocks from this revision on hold the colour as xyY; ReadColor takes older ones for packed sRGB.
constexpr uint32_t SchemeRevision = 2;

namespace Since {
constexpr uint32_t XyyColor = 230000006;
} // namespace Since

FilterColor ReadColor(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                      uint32_t schemeRevision) {
    FilterColor color;
    if (schemeRevision < 2) {
        uint32_t srgb = 0;
        return block.GetUInt32(context, U"Color", srgb) ? FilterColor::FromSrgb(srgb) : color;
    }
    float xyy[3] = {color.x, color.y, color.luminance};
    block.GetValue(context, U"XyyColor", xyy);
    block.GetValue(context, U"XyyColorRefTemp", color.referenceTemperature);
    return {{xyy[0], xyy[1], xyy[2]}, color.referenceTemperature};
}

} // namespace

std::unique_ptr<Filter> Filter::Clone(Project* target) const {
    auto clone = std::make_unique<Filter>(target);
    clone->libraryOrigin = libraryOrigin;
    LibraryTexts::Copy(*this, *clone);
    clone->color.Store(color.Get());
    clone->horizontalFrost.Store(horizontalFrost.Get());
    clone->verticalFrost.Store(verticalFrost.Get());
    return clone;
}

// Numbers are compared exactly: a colour that went through an older project was rounded to 8 bits
// a channel and may no longer match.
bool Filter::IsEqual(const Filter& other) const {
    const XyyColor& a = color.Get();
    const XyyColor& b = other.color.Get();
    return LibraryTexts::AreEqual(*this, other) && a.x == b.x && a.y == b.y && a.luminance == b.luminance &&
           horizontalFrost.Get() == other.horizontalFrost.Get() &&
           verticalFrost.Get() == other.verticalFrost.Get();
}

void Filter::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    // Passes the present revision, not the one that the filter was read with, since ReadColor has
    // turned an older colour into xyY by now.
    libraryOrigin.Serialize(writer, SchemeRevision);
    LibraryTexts::Serialize(*this, writer);
    // Nothing in the stream tells the two forms apart: version 230000005 gets four bytes,
    // 230000006 four floats. Deserialize must make the same comparison, or the frosts are read
    // from the wrong place.
    if (context.version >= Since::XyyColor)
        color.Get().Serialize(writer);
    else
        WriteColor(writer, color.Get().ToSrgb());
    WriteProperties(writer, horizontalFrost, verticalFrost);
}

std::unique_ptr<Filter> Filter::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project) {
    auto filter = std::make_unique<Filter>(project);
    filter->TakeIdentity(reader.ReadUuid());
    filter->libraryOrigin.Deserialize(reader);
    LibraryTexts::Deserialize(*filter, reader);
    FilterColor color;
    if (context.version >= Since::XyyColor)
        color.Deserialize(reader);
    else
        color = FilterColor::FromSrgb(ReadColor(reader));
    filter->color.Store(color);
    ReadProperties(reader, filter->horizontalFrost, filter->verticalFrost);
    // The reads above aren't checked one by one; a failure among them drops the filter here.
    return CompleteRecord(context, reader, std::move(filter));
}

std::unique_ptr<Filter> Filter::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project* project) {
    // This doesn't fail the context: ReadFrame in FrameList.cpp goes on to try the block as a
    // gobo.
    if (block.GetName() != U"Filter")
        return nullptr;
    auto filter = std::make_unique<Filter>(project);
    filter->TakeIdentity(context, block);
    filter->libraryOrigin.DeserializeBlockTree(context, block);
    LibraryTexts::DeserializeBlockTree(*filter, context, block);
    // Has to follow the origin, which supplies the revision.
    filter->color.Store(ReadColor(context, block, filter->libraryOrigin.schemeRevision));
    ReadProperty(context, block, U"HorizontalFrost", filter->horizontalFrost);
    ReadProperty(context, block, U"VerticalFrost", filter->verticalFrost);
    return context.IsFailed() ? nullptr : std::move(filter);
}

} // namespace Model::Base
