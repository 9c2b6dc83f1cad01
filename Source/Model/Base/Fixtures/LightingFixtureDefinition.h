#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"
#include "Core/Types/XyColor.h"
#include "Model/Base/Resources/FilterColor.h"

#include <array>

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

/// What its maker has given a lighting fixture, apart from its parts. Angles are in degrees, times in
/// seconds.
struct LightingFixtureDefinition {
    using Colors = Core::Types::Collections::ValBuffer<Core::Types::XyyColor>;

    // More than that is no lamp, but a damaged file.

    static constexpr uint32_t MaxCells = 65535;
    static constexpr uint32_t MaxParts = 1000;

    /// As projects store them. Others count as blades that nobody can set.
    enum FramingShutters : uint32_t {
        NoShutters = 0,
        ShuttersByInsertion = 1, ///< Each blade by how far it is in, and by its angle.
        ShuttersByEnds = 3,      ///< Each blade by how far in its two ends are.
        ShuttersAboutBeam = 4,   ///< As the first, but blades turn about the beam, not about their edge.
    };

    struct Frost {
        Core::Types::String name = U"";
        float weight = 1;
    };

    /// What the usual flags leave of white, as the screen shows it, in the order of `flagColors`.
    static constexpr std::array<Core::Types::Composite::Vector3f, 5> FlagsOnScreen{
        {{0, 1, 1}, {1, 0, 1}, {1, 1, 0}, {1, 0.64f, 0.31f}, {0.5f, 0.75f, 1}}};

    LightingFixtureDefinition();

    // Once, all light sources of a fixture had the same auxiliary colours, and they were stored in here.

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                   const Colors& colors) const;
    /// The context fails for what makes no sense.
    Colors Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    Colors DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);

    uint32_t cellCount = 1; ///< Of what shines by itself.

    // A range of 0 means that there is no such axis.

    float panRange = 0;
    float tiltRange = 0;
    float pitchRange = 0;
    float panTrim = 0;
    float tiltTrim = 0;
    bool panInverse = false;
    bool tiltInverse = false;
    bool pitchInverse = false;
    float panMinimumTime = 0; ///< For the whole range.
    float tiltMinimumTime = 0;
    float pitchMinimumTime = 0;

    float minimumStrobeFrequency = 1; ///< Hz
    float maximumStrobeFrequency = 11;
    float minimumStrobeDuration = 0.06f;
    float maximumStrobeDuration = 0.06f;

    std::array<Frost, 3> frosts;
    std::array<FilterColor, 5> flagColors; ///< Cyan, magenta, yellow, warm, cold.

    bool hasFilterSlot = false;
    bool hasGoboSlot = false;
    uint32_t framingShutters = NoShutters;
    float largestBladeAngle = 45;
    uint32_t bladeLayout = 0;
    float smallestBladeGap = 0;

    bool isManuallyFocusable = false;
    bool acceptsFrontMount = false;
    bool acceptsYoke = false;
    uint32_t powerConnectorLocation = 0; ///< As `LightingFixtureBody` has it.

private:
    /// The last step of readers.
    void Complete(Core::IO::StreamingContext& context);
};

} // namespace Model::Base
