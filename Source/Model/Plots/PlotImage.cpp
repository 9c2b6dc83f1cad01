/*
 * Stores, loads and copies what a picture adds to the base item. One field list serves writing,
 * reading and copying, so all three keep the same fields in the same order. The base part must be
 * loaded first, because older data derives the padding from the border.
 */
#include "Model/Plots/PlotImage.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Plots {

using Base::ImageStoredImage;

namespace {

namespace Since {
constexpr uint32_t Padding = 2021000003;
} // namespace Since

void ListFields(const auto& fields) {
    fields(&PlotImage::image, &PlotImage::lockAspectRatio);
    fields.Since(Since::Padding, &PlotImage::padding);
}

} // namespace

void PlotImage::SerializeContent(Writing& context, StreamWriter& writer) const {
    ListFields(Base::WriteFields(context, writer, *this));
}

void PlotImage::DeserializeContent(Reading& context, StreamReader& reader) {
    ListFields(Base::ReadFields(context, reader, *this));
    // Old records hold no padding; their border flag has become 1 or 0 points by now, which gives
    // 0.5 or 0.
    if (context.version < Since::Padding)
        padding.Store(border.Get() / 2);
}

void PlotImage::DeserializeContent(Reading& context, const BlockTree& block) {
    if (const BlockTree* const picture = block.FindChild(U"Image"))
        image.Store(
            ImageStoredImage::DeserializeBlockTree(context, *picture, GetProject()->imageStore.Get()));
    Base::ReadProperty(context, block, U"LockAspectRatio", lockAspectRatio);
    padding.Store(border.Get() / 2);
}

void PlotImage::CopyContent(const PlotItem& source) {
    ListFields(Base::CopyFields(static_cast<const PlotImage&>(source), *this));
}

} // namespace Model::Plots
