#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"

#include <cstdint>

namespace Model::Base {

/// How brightly a light source shines into each direction, as files after IES LM-63 tell it. Never changed
/// once it is made. Angles are in degrees and ascend. Its record:
///
///   i32 photometric type | u32 size | vertical angles ... | u32 size | horizontal angles ...
///                        | u32 size | samples ...              (all f)
class IesData : public Core::ReferenceCounted {
public:
    using Handle = Core::Types::Ref<IesData>;
    using Values = Core::Types::Collections::ValBuffer<float>;

    /// The samples of one horizontal angle stand together. Null unless there is one for each pair of angles.
    static Handle Create(int32_t photometricType, Values verticalAngles, Values horizontalAngles,
                         Values samples);

    const Values& GetHorizontalAngles() const { return horizontalAngles_; }
    const Values& GetSamples() const { return samples_; }
    /// Equal data have equal hashes.
    uint32_t GetHash() const { return hash_; }

    float GetMaximumIntensity() const;
    /// All that it sends out, as far as the tables reach.
    float GetFlux() const;
    /// Between the samples around these angles; 0 outside the tables.
    float Sample(double horizontalAngle, double verticalAngle) const;
    /// The full angle in which the light is at least this fraction of the brightest, on average over the
    /// horizontal angles. Where it never gets darker than that, the last vertical angle.
    float GetSpreadAngle(float fraction) const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    // Null, and the context has failed, for anything but whole data.
    static Handle Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
    static Handle DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block);

private:
    IesData(int32_t photometricType, Values verticalAngles, Values horizontalAngles, Values samples);

    uint32_t ComputeHash() const;

    const int32_t photometricType_;
    const Values verticalAngles_;
    const Values horizontalAngles_;
    const Values samples_;
    const uint32_t hash_;
};

} // namespace Model::Base
