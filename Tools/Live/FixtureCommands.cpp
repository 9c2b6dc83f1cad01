/*
 * Adds two commands that look up fixtures by channel in the open project: one prints the state of
 * their parts and beams, the other turns them into video projectors. Both send a visitor through
 * the project and then work through the list it gathered, which may hold more than one fixture.
 * The text is built by overloads of Format, from a single number up to a whole state.
 */
#include "Core/Types/StringFormatter.h"
#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/ProjectVisitor.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

namespace Live {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using Model::Base::LightingFixture;
using Model::RealTime::MechanicalState;

namespace {

/// Also in groups.
class FixtureFinder : public Model::Base::ProjectVisitor {
public:
    explicit FixtureFinder(unsigned long channel) : channel_(channel) {}

    void VisitLightingFixture(LightingFixture& fixture) override {
        // A fixture that has a host is passed over, even when its channel matches.
        if (fixture.channel.Get() == channel_ && !fixture.host.Get())
            found.push_back(&fixture);
    }

    // These belong to the project, which must stay open while they are used.
    std::vector<LightingFixture*> found;

private:
    const unsigned long channel_;
};

std::string Format(float value) {
    char text[32];
    // What would round to zero becomes a plain 0, because -0.0002 would otherwise print as
    // "-0.000".
    std::snprintf(text, sizeof(text), "%.3f", static_cast<double>(std::abs(value) < 0.0005f ? 0 : value));
    return text;
}

std::string Format(const Vector3f& vector) {
    return "(" + Format(vector.x) + ", " + Format(vector.y) + ", " + Format(vector.z) + ")";
}

/// " pan 0.500 tilt 1.000": what isn't where it is after a reset.
std::string Format(const MechanicalState& outputs) {
    std::string text;
    const auto add = [&text](const std::string& name, float value, float reset = 0) {
        // The comparison is exact, so a value just off its reset still appears: a pan of 0.0001
        // gives " pan 0.000".
        if (value != reset)
            text += " " + name + " " + Format(value);
    };
    // Hands each item to addItem with a function that already knows the name and the number,
    // counted from 1. For the first head with a pan of 0.5, the part " pan" makes " head 1 pan
    // 0.500".
    const auto addEach = [&add](const std::string& name, const auto& items, auto addItem) {
        for (size_t i = 0; i < items.size(); ++i)
            addItem(items[i], [&, i](const char* part, float value, float reset = 0) {
                add(name + " " + std::to_string(i + 1) + part, value, reset);
            });
    };
    addEach("head", outputs.heads, [](const MechanicalState::Head& head, const auto& show) {
        show(" pan", head.pan);
        show(" tilt", head.tilt);
        show(" pitch", head.pitch);
    });
    addEach("cell", outputs.cells, [](const MechanicalState::Cell& cell, const auto& show) {
        show(" red", cell.color.x);
        show(" green", cell.color.y);
        show(" blue", cell.color.z);
        show(" closed", cell.closedFraction);
        // At rest the shutter has the code for open, so that is what it is compared with.
        show(" shutter", cell.shutterCode, MechanicalState::Cell::Open);
        show(" zoom", cell.zoom);
    });
    addEach("wheel", outputs.wheels, [](const MechanicalState::Wheel& wheel, const auto& show) {
        show(" position", wheel.position);
        show(" rotation", wheel.rotation);
        // A wheel rests at an insertion of 1, unlike a blade, which rests at 0.
        show(" insertion", wheel.insertion, 1);
        show(" orientation", wheel.orientation);
    });
    addEach("blade", outputs.blades, [](const MechanicalState::Blade& blade, const auto& show) {
        show(" insertion", blade.insertion);
        show(" angle", blade.angle);
    });
    // These items are bare numbers without parts, so the part is empty: " frost 1 0.250".
    const auto showValue = [](float value, const auto& show) { show("", value); };
    addEach("frost", outputs.frost, showValue);
    addEach("flag", outputs.colorFlags, showValue);
    add("blinder", outputs.blinder);
    // Focus and both scales rest at 1; the other single values rest at 0.
    add("focus", outputs.focus, 1);
    add("iris", outputs.iris);
    add("filament", outputs.filamentAngle);
    add("framing", outputs.framingRotation);
    add("offset x", outputs.mediaOffset.x);
    add("offset y", outputs.mediaOffset.y);
    add("scale x", outputs.mediaScale.x, 1);
    add("scale y", outputs.mediaScale.y, 1);
    add("keystone x", outputs.mediaKeystone.x);
    add("keystone y", outputs.mediaKeystone.y);
    add("shift x", outputs.mediaShift.x);
    add("shift y", outputs.mediaShift.y);
    return text;
}

std::string Format(const LightBeam& beam) {
    // Place, direction and colour are all read from this one copy.
    LightBeam::RealTimeState state;
    beam.CopyRealTimeState(state);
    const Matrix4f& matrix = state.parameters.matrix;
    // Origin and direction are relative to the beam, and the matrix takes them to its place in the
    // project. The direction is turned but not moved. Only the colour of the first cell is
    // printed.
    return "from " + Format(matrix.TransformPoint(state.origin)) + " towards " +
           Format(matrix.TransformDirection(state.direction)) + " in " +
           Format(state.parameters.cellColors[0]);
}

/// "Moving head: head 1 pan 1.000 ..." and its beams.
void Show(Program& program, const Arguments& arguments) {
    FixtureFinder finder(std::stoul(arguments[0]));
    program.GetProject().Accept(finder);
    // An unknown channel is an error here, whereas the command that makes projectors then changes
    // nothing and says nothing.
    if (finder.found.empty())
        throw std::runtime_error("no such fixture");
    for (const LightingFixture* const fixture : finder.found) {
        Print(fixture->GetTypeText().ToStdString() + ":" + Format(fixture->GetBeams().GetOutputs()));
        for (const auto& beam : fixture->GetBeams().Get())
            Print("  beam " + Format(*beam));
    }
}

const AddCommand show{{"show", "CHANNEL", 1, Show}};

/// Makes lamps projectors, which show the stream.
void ProjectStream(Program& program, const Arguments& arguments) {
    FixtureFinder finder(std::stoul(arguments[0]));
    program.GetProject().Accept(finder);
    // Held until the function returns, so it covers the changes to all the fixtures found.
    const Model::Base::DocumentWriteTransactionLock transaction(&program.GetProject());
    for (LightingFixture* const fixture : finder.found) {
        fixture->GetMainLightSource()->kind = Model::Base::LightingFixtureLightSource::Kind::Video;
        // The kind is set before this, so that the beams are rebuilt with the new one.
        fixture->GetBeams().Rebuild();
        fixture->RequestUpdate();
        fixture->videoStream.Set({{}, Program::String::FromUtf8(arguments[1]), {}}, false);
    }
}

const AddCommand project{{"project", "CHANNEL KEY", 2, ProjectStream}};

} // namespace

} // namespace Live
