#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/String.h"
#include "Model/RealTime/ControlRequest.h"

#include <optional>
#include <vector>

namespace Model::RealTime {
class MechanicalHandlerLock;
}

namespace Model::Base {

class Fixture;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// One channel of a DMX mode: what the fixture does at which of its values. Its record:
///
///   str name | u8 resolution | i16 fine channel | u32 count, commands ...
class FixtureControllerParameter {
public:
    enum class Resolution : uint32_t { Single, Coarse }; ///< Any other one is without effect.

    /// A range of values that does one thing. Its record:
    ///
    ///   u16 from | u16 to | f32 value at from | f32 value at to | u16 type and group (the upper 2 bits)
    ///            | u16 identifier and variant (the upper 2 bits) | u16 first | u16 last | u8 hold
    ///
    /// Before 230000004 the indexes are bytes. Readers take no variant.
    struct Command : RealTime::ControlRequest {
        bool Contains(uint32_t value) const { return from <= value && value <= to; }
        float GetValue(uint32_t value) const; ///< Of one that it contains.

        void Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
        static Command Deserialize(const ProjectDeserializationContext& context,
                                   Core::IO::StreamReader& reader);
        /// Nothing for a block of another name, and when the context has failed.
        static std::optional<Command> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block);

        uint16_t from = 0; ///< In steps of the channel's resolution.
        uint16_t to = 0;   ///< Inclusive.
        float fromValue = 0;
        float toValue = 0;
    };

    // From levels to the fixture

    /// Does what the value stands for, unless it is the same as before and nothing forces it. True: a feature
    /// has changed its mode, so other channels that were without effect may now count.
    bool Apply(Fixture& fixture, RealTime::MechanicalHandlerLock& lock, uint32_t value, bool isForced);
    /// The next value counts in any case.
    void ResetRunState();

    // From a request to the level that does the same. Commands that hold are left out: the user couldn't let
    // go again.

    /// What the channel can do that is nearest to the wanted value.
    std::optional<float> FindNearestValue(const RealTime::ControlRequest& request, float wanted) const;
    std::optional<uint32_t> FindLevel(const RealTime::ControlRequest& request, float value) const;

    /// What most commands are about, as consoles sort channels; 0 when there is no such thing.
    uint32_t GetCategory() const;

    void Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    static FixtureControllerParameter Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader);
    /// Nothing for a block of another name, and when the context has failed.
    static std::optional<FixtureControllerParameter>
    DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);

    Core::Types::String name;
    Resolution resolution = Resolution::Single;
    int16_t fineChannel = -1; ///< Of a coarse one, in the mode; -1 for none.
    std::vector<Command> commands;

private:
    static constexpr int32_t NoValue = -1;

    struct Range {
        uint16_t from = 0;
        uint16_t to = 0;
    };

    int32_t lastValue_ = NoValue;
    /// Holds its features until a value outside of it comes.
    std::optional<Range> heldRange_;
};

} // namespace Model::Base
