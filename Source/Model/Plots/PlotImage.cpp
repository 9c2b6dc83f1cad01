#include "Model/Plots/PlotImage.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Plots {

using Base::ImageStoredImage;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Reading = Base::ProjectDeserializationContext;
using Writing = Base::ProjectSerializationContext;

namespace {

namespace Since {
constexpr uint32_t Padding = 2021000003;
} // namespace Since

} // namespace

void PlotImage::SerializeContent(Writing& context, StreamWriter& writer) const {
    Base::WritePicture(context, writer, image.Get());
    Base::WriteProperty(writer, lockAspectRatio);
    if (context.version >= Since::Padding)
        Base::WriteProperty(writer, padding);
}

void PlotImage::DeserializeContent(Reading& context, StreamReader& reader) {
    image.Store(Base::ReadPicture<ImageStoredImage>(context, reader, GetProject()->imageStore.Get()));
    Base::ReadProperty(reader, lockAspectRatio);
    if (context.version >= Since::Padding)
        Base::ReadProperty(reader, padding);
    else
        padding.Store(border.Get() / 2);
}

void PlotImage::DeserializeContent(Reading& context, const Core::IO::BlockTree& block) {
    if (const Core::IO::BlockTree* const picture = block.FindChild(U"Image"))
        image.Store(
            ImageStoredImage::DeserializeBlockTree(context, *picture, GetProject()->imageStore.Get()));
    Base::ReadProperty(context, block, U"LockAspectRatio", lockAspectRatio);
    padding.Store(border.Get() / 2);
}

void PlotImage::CopyContent(const PlotItem& source) {
    const auto& other = static_cast<const PlotImage&>(source);
    image.Store(ImageStoredImage::MoveToStore(other.image.Get(), GetProject()->imageStore.Get()));
    lockAspectRatio.Store(other.lockAspectRatio.Get());
    padding.Store(other.padding.Get());
}

} // namespace Model::Plots
