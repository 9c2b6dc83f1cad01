/*
 * Builds the rigid pieces of a lighting fixture, around a mesh that was stored with them or around
 * one generated from a few sizes. Both record readers fill a Shape and end in Create, which takes
 * the stored mesh or has Generator put one together, and then sets the aperture and rear points. A
 * stored mesh gives these points by its bounds, a generated one by its proportions. The
 * proportions are therefore written twice, in Build and in UpdateReferencePoints, and have to be
 * changed together.
 */
#include "Model/Base/Fixtures/LightingFixtureBody.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <initializer_list>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using Kind = LightingFixtureBody::Kind;
using Shape = LightingFixtureBody::Shape;

/// Puts the mesh of a body together from boxes and cylinders.
class Generator {
public:
    explicit Generator(const Shape& shape) : shape_(shape) {}

    Core::Types::Ref<const BodyModel> Build();

private:
    /// A place on the y axis and the diameter there.
    struct Ring {
        float y;
        float diameter;
    };

    // Holds for the pieces added until the next call. The shape's position goes into the points
    // themselves, so the finished mesh is in the fixture's space.
    void MoveTo(const Vector3f& centre) {
        builder_.transform = true;
        builder_.pointMatrix = Matrix4f::CreateTranslation(shape_.position + centre);
    }
    void AddBox(const Vector3f& size, const Vector3f& centre) {
        MoveTo(centre);
        builder_.AddBox(size);
    }
    void AddRod(const Vector3f& start, const Vector3f& end, float diameter) {
        MoveTo({});
        builder_.AddCylinder({.start = start,
                              .end = end,
                              .startDiameter = diameter,
                              .endDiameter = diameter,
                              .segmentCount = 10});
    }
    /// Straight from ring to ring, and closed at both ends.
    void AddTurned(std::initializer_list<Ring> rings, float flattening, const Vector3f& centre = {});

    void AddBase();
    void AddPowerConnector();
    void AddYoke();
    void AddScroller();
    void AddMirrorScanner();

    const Shape& shape_;
    BodyModelBuilder builder_;
};

// Makes one cylinder between each ring and the next. A single ring gives nothing, and the list
// mustn't be empty, since the loop would start past its end.
void Generator::AddTurned(std::initializer_list<Ring> rings, float flattening, const Vector3f& centre) {
    MoveTo(centre);
    for (const Ring* start = rings.begin(); start + 1 != rings.end(); ++start) {
        const Ring* const end = start + 1;
        // Caps are left out where two pieces meet inside the body. With three rings the first
        // piece has only its start cap and the second only its end cap.
        builder_.AddCylinder({.start = {0, start->y, 0},
                              .end = {0, end->y, 0},
                              .startDiameter = start->diameter,
                              .endDiameter = end->diameter,
                              .flattening = flattening,
                              .noStartCap = start != rings.begin(),
                              .noEndCap = end + 1 != rings.end(),
                              .segmentCount = 10});
    }
}

Core::Types::Ref<const BodyModel> Generator::Build() {
    const float width = shape_.width;
    const float height = shape_.height;
    const float length = shape_.length;
    const float diameter = std::max(width, height);
    // The share by which the height falls short of the width: 0.4 wide and 0.3 high gives 1 - 0.75
    // = 0.25. A width of 0 would divide by 0.
    const float flattening = width == 0 ? 0 : 1 - height / width;
    const float risenCentre = (height - width) / 2; // What is higher than wide stands on its lower part.
    switch (shape_.kind) {
    case Kind::Can:
        AddTurned({{-length / 2, diameter}, {length / 2, diameter}}, flattening);
        break;
    case Kind::ParCan: {
        const float back = 0.2f * (width + height);
        AddTurned({{length / 2, back}, {length / 2 - back, diameter}, {-length / 2, diameter}}, flattening);
        break;
    }
    case Kind::UprightProfile:
        // Tube and lamp house meet at the origin and share the length: at 0.3 wide and 0.5 long
        // the tube takes -0.2 to 0 and the house 0 to 0.3.
        AddTurned({{width - length, width}, {0, width}}, 0);
        AddBox({width, width, height}, {0, width / 2, risenCentre});
        break;
    case Kind::AxialProfile: {
        const float tube = shape_.apertureWidth + 0.02f;
        AddTurned(
            {{length / 4, diameter}, {-length / 4, diameter}, {-length / 2, tube}, {-0.75f * length, tube}},
            flattening);
        break;
    }
    case Kind::BarrelHead: {
        const float front = 1.4f * shape_.apertureWidth;
        // Two fifths of the way from the widest diameter to the front: a diameter of 0.5 and an
        // aperture of 0.25 give a front of 0.35 and a shoulder of 0.44.
        const float shoulder = diameter - 0.4f * (diameter - front);
        AddTurned({{-length / 2, front},
                   {-0.3f * length, shoulder},
                   {0, diameter},
                   {0.3f * length, shoulder},
                   {length / 2, front}},
                  flattening);
        break;
    }
    case Kind::SpotHead: {
        const float front = 1.4f * shape_.apertureWidth;
        // The head is widest at the origin, which isn't its middle: two thirds of the length lie
        // before it and one third behind.
        AddTurned({{-length / 1.5f, front},
                   {-0.4f * length, diameter - 0.4f * (diameter - front)},
                   {0, diameter},
                   {0.7f * length / 3, 0.73f * diameter},
                   {length / 3, 0.4f * diameter}},
                  flattening);
        break;
    }
    case Kind::WashHead:
        AddTurned({{-length / 1.5f, 0.85f * diameter},
                   {-0.4f * length, 0.97f * diameter},
                   {0, diameter},
                   {0.7f * length / 3, 0.8f * diameter},
                   {length / 3, 0.55f * diameter}},
                  flattening);
        break;
    case Kind::Base:
        AddBase();
        break;
    case Kind::Yoke:
        AddYoke();
        break;
    case Kind::BoxAccessory:
        // The rise is kept from going below 0, so what is wider than high stays centred on the
        // origin.
        AddBox({width, length, height}, {0, -length / 2, std::max(0.0f, risenCentre)});
        break;
    case Kind::RoundAccessory:
        AddTurned({{-length, diameter}, {0, diameter}}, flattening, {0, 0, risenCentre});
        break;
    case Kind::Scroller:
        AddScroller();
        break;
    case Kind::MirrorScanner:
        AddMirrorScanner();
        break;
    case Kind::Tube:
        AddRod({-width / 2, 0, 0}, {width / 2, 0, 0}, std::max(length, height));
        break;
    default:
        AddBox({width, length, height}, {});
    }
    return builder_.Finish();
}

void Generator::AddBase() {
    const auto& [width, height, length] = std::tie(shape_.width, shape_.height, shape_.length);
    AddBox({width, length, height}, {0, -length / 2, 0});
    AddBox({width / 2, length / 2, 0.01f}, {0, -length / 2, height / 2 + 0.005f});
    AddPowerConnector();
}

// Adds a short stub on one of four sides, halfway along the length. From case to case it moves on
// by a quarter turn about y, an eighth of the side away from an edge: at a width of 0.4, case 1
// has x = -0.15 with the edge at -0.2. Zero and unknown values add nothing.
void Generator::AddPowerConnector() {
    const float x = shape_.width;
    const float y = -shape_.length / 2;
    const float z = shape_.height;
    const auto add = [&](const Vector3f& start, const Vector3f& direction) {
        AddRod(start, start + direction * 0.01f, 0.04f);
    };
    switch (shape_.powerConnectorLocation) {
    case 1:
        return add({-0.375f * x, y, -z / 2}, {0, 0, -1});
    case 2:
        return add({x / 2, y, -0.375f * z}, {1, 0, 0});
    case 3:
        return add({0.375f * x, y, z / 2}, {0, 0, 1});
    case 4:
        return add({-x / 2, y, 0.375f * z}, {-1, 0, 0});
    }
}

// Here width is the thickness of the arms and apertureWidth the gap between them. With 0.05 and
// 0.4 the bar is 0.5 wide and the arms are centred 0.225 to either side, so their outer faces are
// flush with its ends.
void Generator::AddYoke() {
    const float arm = shape_.width; // The arms are as thick as what joins them.
    const float inside = shape_.apertureWidth;
    AddBox({2 * arm + inside, arm, shape_.height}, {0, -arm / 2, 0});
    for (const float side : {-1.0f, 1.0f})
        AddBox({arm, shape_.length, shape_.height}, {side * (arm + inside) / 2, -shape_.length / 2, 0});
}

void Generator::AddScroller() {
    constexpr float Plate = 0.004f;
    const float width = shape_.width;
    const float height = shape_.height;
    const float length = shape_.length;
    AddBox({width, Plate, height}, {0, -Plate / 2, 0});
    // Fills the length between the two plates, but only the lowest quarter of the height, from
    // -height / 2 to -height / 4.
    AddBox({width, length - 2 * Plate, height / 4}, {0, -length / 2, -0.375f * height});
    AddBox({width, Plate, height}, {0, Plate / 2 - length, 0});
}

// Length runs along z here and height along y. Beyond the main box, a box of half the height and
// an end plate enclose a recess as long as the body is wide. At 0.3 wide, 0.4 high and 0.9 long
// its centre is at y = -0.3 and z = -0.45, which is the aperture point.
void Generator::AddMirrorScanner() {
    const float width = shape_.width;
    const float height = shape_.height;
    const float length = shape_.length;
    AddBox({width, height, length - width}, {0, -height / 2, 0});
    AddBox({width, height / 2, width}, {0, -height / 4, -length / 2});
    AddBox({width, height, 0.004f}, {0, -height / 2, -(width + length) / 2 - 0.002f});
}

// The key has to cover all that the generator reads, the position too, as it is part of the mesh's
// points. Without a newly used size in it, bodies that differ only in that size would get equal
// keys.
StoredBodyModel::Handle GetMesh(const Shape& shape, BodyModelStore* store) {
    const auto& [x, y, z] = shape.position;
    MeshKey key(0x0BE80795);
    key.Add(x, y, z, shape.kind, shape.color.value);
    key.Add(x, y, z, shape.width, shape.height, shape.length, shape.apertureWidth,
            shape.powerConnectorLocation);
    return StoredBodyModel::Generate(key, store, [&shape] { return Generator(shape).Build(); });
}

} // namespace

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Create(Project* project, const Shape& shape,
                                                                 StoredBodyModel::Handle storedModel) {
    std::unique_ptr<LightingFixtureBody> body(new LightingFixtureBody(project, shape, !!storedModel));
    if (!storedModel) {
        body->model.Store(GetMesh(shape, Project::GetBodyModelStore(project)));
        body->UpdateReferencePoints();
        return body;
    }
    body->model.Store(std::move(storedModel));
    // The model has to be in place before its bounds are asked for. Light leaves towards -y, so
    // the lower end is the aperture and the upper end the rear.
    const Extent bounds = body->GetBounds({});
    body->aperturePoint_ = {0, bounds.minimum.y, 0};
    body->rearPoint_ = {0, bounds.maximum.y, 0};
    return body;
}

// Brings the mesh into the given project and copies the points instead of finding them again. The
// flag for a stored model goes along, so the clone is saved in the same way.
std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Clone(Project* project) const {
    std::unique_ptr<LightingFixtureBody> clone(new LightingFixtureBody(project, shape_, hasStoredModel_));
    clone->model.Store(StoredBodyModel::MoveToProject(model.Get(), project));
    clone->aperturePoint_ = aperturePoint_;
    clone->rearPoint_ = rearPoint_;
    return clone;
}

void LightingFixtureBody::UpdateReferencePoints() {
    const float length = shape_.length;
    // Both points are in the fixture, hence the position. Without a second argument the rear point
    // is the body's origin.
    const auto place = [this](const Vector3f& aperture, const Vector3f& rear = {}) {
        aperturePoint_ = shape_.position + aperture;
        rearPoint_ = shape_.position + rear;
    };
    switch (shape_.kind) {
    case Kind::ParCan:
    case Kind::BarrelHead:
        return place({0, -length / 2, 0});
    case Kind::UprightProfile:
        return place({0, shape_.width - length, 0});
    case Kind::AxialProfile:
        return place({0, -0.75f * length, 0});
    case Kind::SpotHead:
    case Kind::WashHead:
        return place({0, -length / 1.5f, 0});
    case Kind::MirrorScanner:
        return place({0, -0.75f * shape_.height, -length / 2});
    case Kind::Tube:
        return place({});
    case Kind::Base:
    case Kind::Yoke:
    case Kind::BoxAccessory:
    case Kind::RoundAccessory:
    case Kind::Scroller:
        return; // No light comes from these.
    default:
        return place({0, -length / 2, 0}, {0, length / 2, 0});
    }
}

// Records

namespace {

// The order here is the order in the record, for writing and reading alike. A field that is moved
// or inserted makes existing records unreadable.
void ListFields(const auto& fields) {
    fields(&Shape::kind, &Shape::color, &Shape::width, &Shape::height, &Shape::length, &Shape::apertureWidth);
}

} // namespace

void LightingFixtureBody::Serialize(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) const {
    ListFields(WriteFields(context, writer, shape_));
    // A generated mesh is passed as null and not saved, since the sizes above are enough to make
    // it again.
    WritePicture(context, writer, hasStoredModel_ ? model.Get() : nullptr);
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Deserialize(ProjectDeserializationContext& context,
                                                                      Core::IO::StreamReader& reader,
                                                                      Project* project,
                                                                      const Vector3f& position,
                                                                      uint32_t powerConnectorLocation) {
    Shape shape{.position = position, .powerConnectorLocation = powerConnectorLocation};
    ListFields(ReadFields(context, reader, shape));
    StoredBodyModel::Handle storedModel;
    if (reader.Read<bool>())
        storedModel = StoredBodyModel::Deserialize(context, reader, project);
    // Checked once after all reads, and before Create: a record that ends early fails the context,
    // and no body is made from half-read sizes.
    if (reader.IsFailed())
        context.SetFailure({});
    return context.IsFailed() ? nullptr : Create(project, shape, std::move(storedModel));
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& block, const String& blockName,
    Project* project, const Vector3f& position, uint32_t powerConnectorLocation) {
    // The context isn't failed here, so the caller can tell another block from a broken one.
    if (block.GetName() != blockName)
        return nullptr;
    Shape shape{.position = position, .powerConnectorLocation = powerConnectorLocation};
    block.GetValue(context, U"BodyModel", shape.kind);
    block.GetUInt32(context, U"BodyColor", shape.color.value);
    block.GetValue(context, U"BodyWidth", shape.width);
    block.GetValue(context, U"BodyHeight", shape.height);
    block.GetValue(context, U"BodyLength", shape.length);
    block.GetValue(context, U"BodyApertureWidth", shape.apertureWidth);
    StoredBodyModel::Handle storedModel =
        StoredBodyModel::DeserializeBlockTree(context, block, project, U"BodyGeometry", U"BodyGeometryHash");
    return context.IsFailed() ? nullptr : Create(project, shape, std::move(storedModel));
}

} // namespace Model::Base
