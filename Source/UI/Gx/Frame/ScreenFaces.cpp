/*
 * Turns the faces of screens into triangles and draws them twice. `Place` drops faces turned away,
 * sorts the rest from far to near, finds the sides at which two of them meet, and keeps the
 * vertices together with the view's matrices. `Mark` and `Paint` then draw these same vertices,
 * first into the light's picture and then into the fine one, for which the light's picture is
 * read. So they come after `Place`, in that order. `Place` replaces all that an earlier call left.
 */
#include "UI/Gx/Frame/ScreenFaces.h"

#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <span>

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

/// In the layout of quads, which has a normal where this has a second position.
struct Vertex {
    Vector3f corner;
    Vector3f beyond; ///< so far out that all pixels are drawn of which the face covers a part
    Vector2f place;  ///< of that: from 0 to 1, the face and those that it is joined to
};
static_assert(sizeof(Vertex) == 32);

using FaceVertices = std::array<Vertex, 6>; ///< two triangles

/// From there to the eye, which may be infinitely far away. Its length is 1.
Vector3f GetDirectionToEye(const Vector3f& point, const ViewState& view) {
    if (view.direction != Model::Base::ViewDirection::Perspective)
        return view.forward * -1;
    const Vector3f way = view.eye - point;
    return way * (1 / std::max(way.GetLength(), 1e-6f));
}

bool LooksAway(const Matrix4f& face, const ViewState& view) {
    // Any point of the plane gives the same sign, so a corner will do. Faces seen exactly from the
    // side go too.
    return GetDirectionToEye(face.GetTranslation(), view).Dot(face.GetAxis(2)) <= 0;
}

float GetDistance(const Matrix4f& face, const ViewState& view) {
    return (face.TransformPoint({0.5f, 0.5f, 0}) - view.eye).Dot(view.forward);
}

/// Of a face: where its coordinates begin and end, first across. Another one goes on there without a gap.
using Joints = std::array<bool, 4>;

std::vector<Joints> FindJoints(std::span<const Matrix4f> faces) {
    constexpr float Near = 0.001f;
    constexpr Vector3f Askew{0.63f, 0.48f, 0.61f}; // Few sides of a wall are equally far in this direction.
    struct Side {
        float order;
        Vector3f middle;
        Vector3f inwards;
        bool* isJoint;
    };
    // Each side keeps a pointer into this vector, so it has its full size from the start.
    std::vector<Joints> joints(faces.size());
    std::vector<Side> sides;
    sides.reserve(4 * faces.size());
    for (size_t i = 0; i < faces.size(); ++i) {
        const Vector3f centre = faces[i].TransformPoint({0.5f, 0.5f, 0});
        for (int side = 0; side < 4; ++side) {
            // Sides 0 and 1 are the beginning and end across, 2 and 3 those along the other axis.
            // `inwards` leads from the side's middle to the centre.
            const Vector3f inwards = faces[i].GetAxis(side / 2) * (side % 2 == 0 ? 0.5f : -0.5f);
            const Vector3f middle = centre - inwards;
            sides.push_back({middle.Dot(Askew), middle, inwards, &joints[i][side]});
        }
    }
    std::ranges::sort(sides, {}, &Side::order);
    // Since `Askew` is slightly shorter than 1, middles closer than `Near` are also closer than
    // that in `order`, so looking ahead only that far misses no pair. Neighbours in a wall point
    // inwards in opposite directions; two faces in the same place point the same way and aren't
    // joined.
    for (auto side = sides.begin(); side != sides.end(); ++side)
        for (auto other = side + 1; other != sides.end() && other->order - side->order < Near; ++other)
            if ((other->middle - side->middle).GetLength() < Near && other->inwards.Dot(side->inwards) < 0)
                *side->isJoint = *other->isJoint = true;
    return joints;
}

FaceVertices GetVertices(const Matrix4f& face, const Joints& joints, const ViewState& view, uint32_t lines) {
    const float pixel = 2 / (view.projection.m[5] * static_cast<float>(lines)); // a metre before the eye
    const Vector3f normal = face.GetAxis(2) * (1 / face.GetAxis(2).GetLength());
    std::array<Vertex, 4> corners;
    for (int i = 0; i < 4; ++i) {
        const Vector2f place{static_cast<float>(i & 1), static_cast<float>(i >> 1)};
        const Vector3f corner = face.TransformPoint({place.x, place.y, 0});
        const bool isPerspective = view.direction == Model::Base::ViewDirection::Perspective;
        const float distance = isPerspective ? (view.eye - corner).GetLength() : 1;
        const float slant = std::max(GetDirectionToEye(corner, view).Dot(normal), 0.02f);
        // A pixel and a half, in metres at this corner, and more where the face is seen at a
        // slant, though at most 50 times as much. With a pixel of 0.001, a distance of 5 and a
        // slant of 0.5 that is 0.015; on a face 0.5 wide the coordinates run from -0.03 to 1.03.
        // Joined sides stay put, or neighbours would overlap.
        const auto move = [&, reach = 1.5f * pixel * distance / slant](float side, int axis) {
            const bool isJoint = joints[2 * axis + static_cast<int>(side)];
            return isJoint ? side : side + (2 * side - 1) * reach / face.GetAxis(axis).GetLength();
        };
        const Vector2f beyond{move(place.x, 0), move(place.y, 1)};
        // Joints have no smooth edge: the coordinates go on as if the next face belonged to this one.
        const auto join = [&joints](float value, int axis) {
            // Of two joined faces, the first runs from 0 to 0.5 and the second from 0.5 to 1; one
            // joined on both sides gets 1/3 to 2/3. So a shared side never lies at 0 or 1.
            const auto before = static_cast<float>(joints[2 * axis]);
            return (value + before) / (1 + before + static_cast<float>(joints[2 * axis + 1]));
        };
        corners[i] = {
            corner, face.TransformPoint({beyond.x, beyond.y, 0}), {join(beyond.x, 0), join(beyond.y, 1)}};
    }
    return {corners[0], corners[1], corners[2], corners[2], corners[1], corners[3]};
}

} // namespace

void ScreenFaces::Place(std::vector<Matrix4f> faces, const ViewState& view, const Size& silhouettes) {
    constexpr size_t MostInDraw = 4096;
    std::erase_if(faces, [&view](const Matrix4f& face) { return LooksAway(face, view); });
    // The edge of a near one shows a little of those behind it.
    std::ranges::sort(faces, std::greater(),
                      [&view](const Matrix4f& face) { return GetDistance(face, view); });
    // After sorting, because joints are matched to faces by index.
    const std::vector<Joints> joints = FindJoints(faces);
    eye_ = {view.view, view.projection};
    silhouettes_ = silhouettes;
    vertices_.clear();
    // Runs are cut in sorted order and drawn in it, so far faces stay before near ones across
    // draws: 10000 faces give 4096, 4096 and 1808.
    for (size_t first = 0; first < faces.size(); first += MostInDraw) {
        const size_t count = std::min(faces.size() - first, MostInDraw);
        auto data = Core::Types::MakeRef<VertexData>();
        data->bytes.resize(count * sizeof(FaceVertices));
        for (size_t i = 0; i < count; ++i) {
            const FaceVertices vertices =
                GetVertices(faces[first + i], joints[first + i], view, silhouettes.height);
            std::memcpy(data->bytes.data() + i * sizeof(vertices), vertices.data(), sizeof(vertices));
        }
        vertices_.push_back(std::move(data));
    }
}

void ScreenFaces::Mark(CommandBuffer& buffer, const Size& used) const {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::FxaaOutput];
    pass.colors[0].loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    // Keeps the colour and replaces alpha alone, where the mark goes.
    encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::One, BlendFactor::One, BlendFactor::Zero);
    encoder.state.vertexProgram = resources_.programs.screenFaceVS;
    encoder.state.fragmentProgram = resources_.programs.markScreenFaceFS;
    encoder.state.textures = {targets_[Target::Depth]};
    Draw(encoder, used);
}

void ScreenFaces::Paint(CommandBuffer& buffer, const std::array<float, 4>& source) const {
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[Target::FinePicture];
    pass.colors[0].loadAction = LoadAction::Load;
    pass.writesCodes = true;
    RenderCommandEncoder encoder(buffer, pass);
    // The shader's first output is added as it is, and its second says, for each channel, how much
    // of the picture beneath is covered. So edges blend smoothly, but the order of the faces
    // matters.
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::InverseSecondSourceColor,
                             BlendFactor::InverseSecondSourceColor);
    encoder.state.vertexProgram = resources_.programs.screenFaceBeyondVS;
    encoder.state.fragmentProgram = resources_.programs.screenFaceFS;
    encoder.state.textures = {targets_[Target::FxaaOutput], targets_[Target::SilhouetteDepth]};
    encoder.state.fragmentParametersA = encoder.AddParameters(source.data(), sizeof(source));
    Draw(encoder, silhouettes_);
}

void ScreenFaces::Draw(RenderCommandEncoder& encoder, const Size& size) const {
    encoder.SetViewport(0, 0, static_cast<float>(size.width), static_cast<float>(size.height));
    encoder.SetViews({&eye_, 1});
    encoder.state.vertexLayout = resources_.quadLayout;
    for (const Ref<VertexData>& vertices : vertices_) {
        encoder.state.vertexData = vertices;
        encoder.Draw(Primitive::TriangleList, static_cast<uint32_t>(vertices->bytes.size() / sizeof(Vertex)),
                     0);
    }
}

} // namespace UI::Gx
