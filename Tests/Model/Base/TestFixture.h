/*
 * A minimal fixture, and helpers that make parameters for a controller. The constructor gives the
 * fixture its definition, and `RequestFeature` applies whatever request a test has put into the
 * field, so a test sets that field first. Records and blocks are read in separate functions, which
 * both end in `CompleteFixture`.
 */
#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

/// A fixture of which only the mechanics count: one cell, and one head.
class TestFixture : public Fixture {
public:
    explicit TestFixture(Project* project) : Fixture(FixtureKind::Effect, OnPlots::Fixed, project, 0x7C0000) {
        RealTime::MechanicalDefinition definition;
        definition.cells.emplace_back();
        definition.heads.emplace_back();
        // The reset comes second, so that it finds the cell and the head in place.
        SetDefinition(definition);
        Reset();
    }

    void Update() override {}

    bool RequestFeature(uint32_t, uint32_t, float value, bool isTemporary,
                        DmxUniverseFeedbackBuffer* sink) override {
        // The two numbers of the feature are ignored, as `request` alone decides. The value is
        // kept in a function that is handed over, so it is up to `ApplyControlRequest` when that
        // happens. A temporary value leaves `keptValue` as it was.
        ApplyControlRequest(request, value, sink, [&] {
            if (!isTemporary)
                keptValue = value;
        });
        return true;
    }
    // The clone belongs to the project that is passed in, which need not be that of the original.
    std::unique_ptr<Object> Clone(Project& project) const override {
        auto clone = std::make_unique<TestFixture>(&project);
        clone->CopyFrom(*this, CopyContent | CopyState);
        return clone;
    }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override {
        // The kind goes first. `Read` starts with the fields, so the kind has to be consumed
        // before it is called.
        SerializeKind(context, writer);
        SerializeFields(context, writer);
    }
    static std::unique_ptr<Object> Read(ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader, Project& project) {
        auto fixture = std::make_unique<TestFixture>(&project);
        fixture->DeserializeFields(context, reader);
        return CompleteFixture(context, CompleteRecord(context, reader, std::move(fixture)));
    }
    static std::unique_ptr<Object> ReadBlock(ProjectDeserializationContext& context,
                                             const Core::IO::BlockTree& block, Project& project) {
        // Null says that the block is of another sort. The context isn't touched, so this is no
        // failure.
        if (block.GetName() != U"TestFixture")
            return nullptr;
        auto fixture = std::make_unique<TestFixture>(&project);
        fixture->DeserializeFields(context, block);
        return CompleteFixture(context, std::move(fixture));
    }

    /// What `RequestFeature` asks for.
    RealTime::ControlRequest request;
    // Stays at -1 until a lasting value arrives, which tells a kept 0 from none at all.
    float keptValue = -1;
};

/// A channel with one command over its whole range.
inline FixtureControllerParameter MakeParameter(uint32_t type, uint32_t identifier = 0, float fromValue = 0,
                                                float toValue = 1) {
    FixtureControllerParameter parameter;
    FixtureControllerParameter::Command command;
    command.type = type;
    command.identifier = identifier;
    command.first = command.last = 1;
    // The highest value of a single channel with 8 bits. `MakeCoarse` raises it for pairs.
    command.to = 255;
    command.fromValue = fromValue;
    command.toValue = toValue;
    parameter.commands.push_back(command);
    return parameter;
}

/// A pair of channels, the first of which is the coarse one.
inline FixtureControllerParameter MakeCoarse(FixtureControllerParameter parameter, int16_t fineChannel) {
    parameter.resolution = FixtureControllerParameter::Resolution::Coarse;
    parameter.fineChannel = fineChannel;
    // Two channels reach 255 * 256 + 255 = 65535, so the range of each command has to grow with
    // them. The parameter is a copy, and the caller's own keeps its range.
    for (FixtureControllerParameter::Command& command : parameter.commands)
        command.to = 65535;
    return parameter;
}

} // namespace Model::Base
