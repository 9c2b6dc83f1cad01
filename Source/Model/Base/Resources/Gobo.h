#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/LibraryOrigin.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/SynchronizedItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/ImageStoredImage.h"

#include <memory>

namespace Model::Base {

/// A pattern that a fixture projects, or a prism that multiplies its beam. Its record:
///
///   uuid | library origin | str make, code, name, part number, origin | u32 type
///        | u32 size | { f offset | f angle | f scale } ... | u8 has image | image | f factor | str tags
///
/// The facets came with 2022000005, the factor with 2022000006.
class Gobo : public SynchronizedItem {
public:
    enum PropertyId : uint32_t {
        MakeId = 0x110001,
        CodeId = 0x110002,
        NameId = 0x110003,
        PartNumberId = 0x110004,
        OriginId = 0x110005,
        TypeId = 0x110006,
        ImageId = 0x110007,
        FactorId = 0x110008,
        ProfileId = 0x110009,
        TagsId = 0x11000A,
    };

    /// One facet of a prism: where it shows the beam, and how large.
    struct ProfileSegment {
        float offset = 0; ///< From the axis.
        float angle = 0;  ///< About the axis, in radians.
        float scale = 1;

        friend bool operator==(const ProfileSegment&, const ProfileSegment&) = default;
    };
    static_assert(sizeof(ProfileSegment) == 12);

    using Profile = Core::Types::Collections::ValBuffer<ProfileSegment>;

    explicit Gobo(Project* project) : SynchronizedItem(project, TypeValue::Gobo) {}

    /// The facets of the prisms that the fixture library knows by number. The types 0 and 1 are patterns.
    static Profile CreateProfile(uint32_t type);

    /// A copy that stays in step with this one.
    std::unique_ptr<Gobo> Clone(Project* target) const;

    /// How many times wider the facets make the beam. The ratio is that of the lens in use.
    float EvaluateProfile(float lensRatio) const { return EvaluateProfile(profile.Get(), lensRatio); }
    static float EvaluateProfile(const Profile& profile, float lensRatio);

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Gobo> Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Gobo> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& block, Project* project);

    DocumentProperty<Core::Types::String> make{this, MakeId, U""};
    DocumentProperty<Core::Types::String> code{this, CodeId, U""};
    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<Core::Types::String> partNumber{this, PartNumberId, U""};
    DocumentProperty<Core::Types::String> origin{this, OriginId, U""};
    DocumentProperty<uint32_t> type{this, TypeId};
    DocumentProperty<ImageStoredImage::Handle> image{this, ImageId};
    DocumentProperty<float> factor{this, FactorId, 0.765625f}; ///< For the renderer.
    DocumentProperty<Profile> profile{this, ProfileId};
    DocumentProperty<Core::Types::String> tags{this, TagsId, U""};

    LibraryOrigin libraryOrigin;

private:
    friend class SynchronizedItem;

    template <typename Function>
    static void ForEachSharedProperty(Function function);
};

} // namespace Model::Base
