#pragma once

#include "Model/Base/Scenery/PatchedObject.h"

namespace Model::Base {

/// Equipment that is only counted: it is weighed and patched, but nobody sees it. Its record:
///
///   u32 9 | object | u32 section | str text | str model | patch | u32 channels | str location
///         | u32 multiplier | f32 rating | f32 weight | str extra text
///
/// It came with 240000002, and the multiplier with 240000015. Patch and channels came with 2023000007, the
/// extra text with 2024000017. Records from 2019000016 to 2022000019 have the location.
class ReportItem : public PatchedObject {
public:
    enum PropertyId : uint32_t {
        SectionId = 0x480001,
        TextId = 0x480002,
        ModelNameId = 0x480003,
        PatchId = 0x480004,
        ChannelCountId = 0x480005,
        MultiplierId = 0x480006,
        RatingId = 0x480007,
        WeightId = 0x480008,
        ExtraTextId = 0x480009,
    };

    /// Of the reports that count the item.
    enum class Sections : uint32_t { First = 1, Second, Third };

    explicit ReportItem(Project* project)
        : PatchedObject(Kind::ReportItem, OnPlots::Movable, project, TypeValue::ReportItem, PatchId) {}

    Core::Types::String GetModel() const override { return modelName.Get(); }
    Core::Types::Uuid GetModeIdentifier() const override;
    /// As many as a universe has, at most.
    uint16_t GetChannelCount() const override;
    std::vector<Channel> GetChannels() const override { return std::vector<Channel>(GetChannelCount()); }

    bool IsFoundByLocation() const override { return true; }
    float GetWeight() const override { return static_cast<float>(multiplier.Get()) * weight.Get(); }
    float GetRating() const override { return static_cast<float>(multiplier.Get()) * rating.Get(); }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    /// Unpatched.
    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The point where it stands.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    DocumentProperty<Sections> section{this, SectionId, Sections::First};
    DocumentProperty<Core::Types::String> text{this, TextId};
    DocumentProperty<Core::Types::String> modelName{this, ModelNameId};
    DocumentProperty<int32_t> channelCount{this, ChannelCountId, 1};
    DocumentProperty<int32_t> multiplier{this, MultiplierId, 1}; ///< How many there are.
    DocumentProperty<float> rating{this, RatingId};              ///< W, of one.
    DocumentProperty<float> weight{this, WeightId};              ///< kg, of one.
    DocumentProperty<Core::Types::String> extraText{this, ExtraTextId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
};

} // namespace Model::Base
