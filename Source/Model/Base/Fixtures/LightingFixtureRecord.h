#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

namespace Model::Base {

class LightingFixture;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// What projects store of a lighting fixture behind the part of all fixtures:
///
///   definition | u32 count, parts ... | u32 count, light sources ... | u32 count, wheels ... | slot frames
///              | settings | features | label * 3 | u8 0, or u8 1 and what is in front | the same for the
///              yoke
class LightingFixtureRecord {
public:
    static void Serialize(const LightingFixture& fixture, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer);
    /// Into a new fixture, which nobody knows yet.
    static void Deserialize(LightingFixture& fixture, ProjectDeserializationContext& context,
                            Core::IO::StreamReader& reader);

    // From one fixture to another, which announces them. Nothing is undone.

    /// What the user has set, apart from the accessories.
    static void CopySettings(const LightingFixture& source, LightingFixture& target);
    /// How the fixture is drawn on plans.
    static void CopyPlotSettings(const LightingFixture& source, LightingFixture& target);
};

} // namespace Model::Base
