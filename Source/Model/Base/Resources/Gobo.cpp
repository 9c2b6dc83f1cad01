#include "Model/Base/Resources/Gobo.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/LibraryTexts.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <numbers>

namespace Model::Base {

namespace {

constexpr uint32_t SchemeRevision = 1;

namespace Since {
constexpr uint32_t Profile = 2022000005;
constexpr uint32_t Factor = 2022000006;
} // namespace Since

/// What follows the profile.
void ListFields(const auto& fields) {
    fields(&Gobo::image);
    fields.Since(Since::Factor, &Gobo::factor);
    fields(&Gobo::tags);
}

/// Facets evenly around the axis.
struct Ring {
    uint32_t type;
    bool hasCentre; ///< One more facet on the axis, before the others.
    int count;
    float offset;
};

constexpr Ring Rings[] = {
    {12, false, 2, 0.35f}, {13, false, 3, 0.25f}, {14, false, 4, 0.32f},
    {15, true, 4, 0.33f},  {16, true, 5, 0.3f},   {17, true, 6, 0.3f},
    {18, false, 8, 0.55f}, {19, true, 8, 0.3f},   {21, false, 6, 0.45f},
};

constexpr float Pi = std::numbers::pi_v<float>;

} // namespace

Gobo::Profile Gobo::CreateProfile(uint32_t type) {
    switch (type) { // Prisms that spread the beam along a line.
    case 20:
        return {{0, Pi}, {0.5f, Pi}, {1, Pi}, {1.5f, Pi}, {2, Pi}};
    case 22:
        return {{1.4f, 0}, {0.7f, 0}, {0, 0}, {0.7f, Pi}, {1.4f, Pi}};
    case 23:
        return {{1.75f, 0}, {1.05f, 0}, {0.35f, 0}, {0.35f, Pi}, {1.05f, Pi}, {1.75f, Pi}};
    }
    const Ring* const ring =
        std::ranges::find_if(Rings, [type](const Ring& entry) { return entry.type == type; });
    if (ring == std::end(Rings))
        return {ProfileSegment{0.35f, 0}};
    Profile profile;
    profile.Reserve(ring->hasCentre + ring->count);
    if (ring->hasCentre)
        profile.Add({});
    for (int i = 0; i < ring->count; ++i)
        profile.Add({ring->offset, static_cast<float>(2 * std::numbers::pi * i / ring->count)});
    return profile;
}

template <typename Function>
void Gobo::ForEachSharedProperty(Function function) {
    function(&Gobo::make);
    function(&Gobo::name);
    function(&Gobo::type);
    function(&Gobo::image);
    function(&Gobo::factor);
}

std::unique_ptr<Gobo> Gobo::Clone(Project* target) const {
    auto clone = std::make_unique<Gobo>(target);
    clone->SetIdentity(GetIdentity());
    clone->libraryOrigin = libraryOrigin;
    LibraryTexts::Copy(*this, *clone);
    const auto fields = CopyFields(*this, *clone);
    fields(&Gobo::type, &Gobo::profile);
    ListFields(fields);
    return clone;
}

float Gobo::EvaluateProfile(const Profile& profile, float lensRatio) {
    float width = 0;
    for (const ProfileSegment& segment : profile)
        width = std::max(width, 2 * lensRatio * segment.offset + segment.scale);
    return width == 0 ? 1 : width;
}

void Gobo::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    UpdateCopies<Gobo>(propertyId, flags);
    SynchronizedItem::PropertyChanged(propertyId, flags);
}

void Gobo::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    libraryOrigin.Serialize(writer, SchemeRevision);
    LibraryTexts::Serialize(*this, writer);
    writer.Write<uint32_t>(type.Get());
    if (context.version >= Since::Profile)
        writer.WriteBuffer(profile.Get());
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<Gobo> Gobo::Deserialize(ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader, Project* project) {
    auto gobo = std::make_unique<Gobo>(project);
    gobo->TakeIdentity(reader.ReadUuid());
    gobo->libraryOrigin.Deserialize(reader);
    LibraryTexts::Deserialize(*gobo, reader);
    gobo->type.Store(reader.Read<uint32_t>());
    Profile profile;
    if (context.version >= Since::Profile)
        context.ReadBuffer(reader, profile);
    else if (gobo->type.Get() > 1)
        profile = CreateProfile(gobo->type.Get());
    gobo->profile.Store(std::move(profile));
    ListFields(ReadFields(context, reader, *gobo));
    return CompleteRecord(context, reader, std::move(gobo));
}

std::unique_ptr<Gobo> Gobo::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                 const Core::IO::BlockTree& block, Project* project) {
    if (block.GetName() != U"Gobo")
        return nullptr;
    auto gobo = std::make_unique<Gobo>(project);
    gobo->TakeIdentity(context, block);
    gobo->libraryOrigin.DeserializeBlockTree(context, block);
    LibraryTexts::DeserializeBlockTree(*gobo, context, block);
    ReadProperty(context, block, U"Type", gobo->type);
    if (gobo->type.Get() > 1)
        gobo->profile.Store(CreateProfile(gobo->type.Get()));
    if (const Core::IO::BlockTree* const picture = block.FindChild(U"Image"))
        gobo->image.Store(
            ImageStoredImage::DeserializeBlockTree(context, *picture, Project::GetImageStore(project)));
    ReadProperty(context, block, U"Tags", gobo->tags);
    return context.IsFailed() ? nullptr : std::move(gobo);
}

} // namespace Model::Base
