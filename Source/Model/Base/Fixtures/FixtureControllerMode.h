#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Fixtures/FixtureControllerParameter.h"
#include "Model/Base/Universes/DmxUniverse.h"

#include <algorithm>
#include <span>

namespace Model::Base {

class DmxUniverseFeedbackBuffer;

/// One of the ways in which a type of fixtures reads its DMX channels. Its record:
///
///   uuid | str name | u32 count, { str key | u32 kind | str value } ... | u32 count, parameters ...
///
/// The attributes came with 2021000027.
class FixtureControllerMode {
public:
    struct Attribute {
        enum class Kind : uint32_t { Text, Flag }; ///< Any other one is taken for a text.

        Core::Types::String key;
        Kind kind = Kind::Text;
        Core::Types::String value;

        friend bool operator==(const Attribute&, const Attribute&) = default;
    };

    /// "Extended [Pixels=12] 2"
    Core::Types::String GetFullName() const;
    /// The same with the count of channels: "Extended [Pixels=12] 2 (48 chs)"
    Core::Types::String GetLabel() const;

    /// Whether any command of any channel matches.
    template <typename Predicate>
    bool HasCommand(Predicate predicate) const {
        return std::ranges::any_of(parameters, [&predicate](const FixtureControllerParameter& parameter) {
            return std::ranges::any_of(parameter.commands, predicate);
        });
    }

    /// Does what the levels say, from the fixture's first channel on. The universe may end before the mode
    /// does.
    void ApplyLevels(Fixture& fixture, std::span<const uint8_t> levels);

    /// Writes the levels that come nearest to the wanted value: into the sink, or without one into the
    /// universe, unless it follows a live link. False when the mode can't express the request.
    bool ExpressRequest(DmxUniverse& universe, uint32_t startChannel, const RealTime::ControlRequest& request,
                        float value, DmxUniverseFeedbackBuffer* sink) const;

    void Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    static FixtureControllerMode Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader);
    /// Nothing for a block of another name, and when the context has failed.
    static std::optional<FixtureControllerMode> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                     const Core::IO::BlockTree& block);

    Core::Types::Uuid identity;
    Core::Types::String name;
    std::vector<Attribute> attributes;
    std::vector<FixtureControllerParameter> parameters; ///< One for each channel.

private:
    /// Nothing when a part of it lies outside of the mode or the universe.
    std::optional<uint32_t> GetValue(size_t channel, std::span<const uint8_t> levels) const;
    bool HasFineChannel(const FixtureControllerParameter& parameter) const;
};

} // namespace Model::Base
