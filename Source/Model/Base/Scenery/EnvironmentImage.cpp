/*
 * Copies, writes and reads an object that holds an image with rotation, two intensities and blur.
 * ListFields serves all three tasks, each time with another helper. The part that is common to
 * objects goes first, through CopyFrom, SerializeFields or DeserializeFields. Versions before
 * 2023000011 get no record at all.
 */
#include "Model/Base/Scenery/EnvironmentImage.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Composite::Extent;

namespace {

namespace Since {
constexpr uint32_t EnvironmentImages = 2023000011;
constexpr uint32_t IntensityOfLighting = 2024000018;
} // namespace Since

// The order here is the order in the record. A field added later needs its own Since, or records
// from before it would be misread from that point on.
void ListFields(const auto& fields) {
    fields(&EnvironmentImage::image, &EnvironmentImage::rotation, &EnvironmentImage::intensity);
    fields.Since(Since::IntensityOfLighting, &EnvironmentImage::lightingIntensity);
    fields(&EnvironmentImage::blur);
}

} // namespace

std::unique_ptr<Object> EnvironmentImage::Clone(Project& project) const {
    auto clone = std::make_unique<EnvironmentImage>(&project);
    // CopyFrom is not overridden here, so the fields of this class have to follow through
    // ListFields.
    clone->CopyFrom(*this, CopyContent | CopyState);
    ListFields(CopyFields(*this, *clone));
    return clone;
}

Extent EnvironmentImage::GetBounds(const BoundsRequest& request) const {
    const auto position = (GetTransformation() * request.matrix).GetTranslation();
    return {position, position, true};
}

void EnvironmentImage::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitEnvironmentImage(*this);
}

bool EnvironmentImage::CanSerialize(const ProjectSerializationContext& context) const {
    return context.version >= Since::EnvironmentImages;
}

void EnvironmentImage::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<Object> EnvironmentImage::Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project& project) {
    auto environment = std::make_unique<EnvironmentImage>(&project);
    environment->DeserializeFields(context, reader);
    ListFields(ReadFields(context, reader, *environment));
    // Needs the intensity that was just read: an old record with 2.5 gives 2.5 for the lighting
    // too, where the default would be 1.
    if (context.version < Since::IntensityOfLighting)
        environment->lightingIntensity.Store(environment->intensity.Get());
    return CompleteRecord<Object>(context, reader, std::move(environment));
}

} // namespace Model::Base
