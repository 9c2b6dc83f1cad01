/*
 * Holds a camera's place, lens, effects and patch, moves it about and stores it. Navigation rests
 * on the transformation and focalDistance, which together give the focus point; a move either
 * keeps that point or carries it along. Serialize and Deserialize walk one sequence of fields
 * without names, so both must agree in order and in version checks, which the List functions help
 * with. DeserializeBlockTree reads fields by name instead.
 */
#include "Model/Base/Cameras/Camera.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Cameras/CameraHandler.h"
#include "Model/Base/Cameras/CameraPose.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::StoredDegree;

namespace {

namespace Since {
// Versions compare as plain numbers, so those of nine digits are older than those of ten:
// 240000016 comes before 2019000009.
constexpr uint32_t AspectFill = 2024000021; // And the aspect ratios from 1.85 on.
constexpr uint32_t UnusedByte = 230000023;
// Overlaps with UnusedByte: a version such as 240000000 has both bytes.
constexpr uint32_t FormerByte = 240000008; // Until then.
constexpr uint32_t ColorTemperature = 2019000009;
constexpr uint32_t EffectLevel = 240000016;
constexpr uint32_t UsedEffectLevel = 2022000000;
constexpr uint32_t EffectStrength = 230000019;
constexpr uint32_t AmbientColor = 230000020;
constexpr uint32_t PatchRange = 2021000009;
constexpr uint32_t PatchAngles = 2021000015;
constexpr uint32_t FinePatchModes = 2020000019;
constexpr uint32_t AllPatchModes = 2022000016;
} // namespace Since

// CopyFrom, Serialize and Deserialize all use this list, and its order is that of the stream. A
// new field has to come with a Since, or older records are misread.
void ListEffects(const auto& fields) {
    fields.Since(Since::ColorTemperature, &Camera::colorTemperature);
    fields.Since(Since::EffectLevel, &Camera::effectLevel);
    fields(&Camera::bloomAmount, &Camera::laserFlickerEffect);
}

void ListExposure(const auto& fields) {
    fields(&Camera::automaticExposure, &Camera::exposure);
}

void ListPatchAngles(const auto& fields) {
    fields.Since(Since::PatchAngles, &Camera::patchRotationRange, &Camera::patchFieldOfViewMinimum,
                 &Camera::patchFieldOfViewMaximum);
}

// Older versions know two ranges: with steps of 0.1 m, and of 0.01 m.

constexpr float CoarseRange = 6553.5f;
// Each is 65535 steps: 65535 * 0.1 = 6553.5 and 65535 * 0.01 = 655.35.
constexpr float FineRange = 655.35f;

// Lowers the mode to the highest one the version knows, which relies on the enumerators being in
// the order of their introduction. Version 2021000009 lies between the two limits and gets
// Legacy16BitExtended at most.
Camera::PatchMode GetPatchMode(Camera::PatchMode mode, uint32_t version) {
    if (version < Since::FinePatchModes)
        return std::min(mode, Camera::PatchMode::Legacy8BitExtended);
    return version < Since::AllPatchModes ? std::min(mode, Camera::PatchMode::Legacy16BitExtended) : mode;
}

constexpr float MinFocalDistance = 0.1f;
constexpr float MaxFocalDistance = 2000;
constexpr float DefaultFocalDistance = 20;

// False for NaN too, as both comparisons fail. The moves below then leave the camera where it is.
bool IsFocalDistance(float distance) {
    return distance >= MinFocalDistance && distance <= MaxFocalDistance;
}

Core::Types::Ref<const BodyModel> BuildCamera() {
    BodyModelBuilder builder;
    builder.AddBox({0.2f, 0.3f, 0.42f});
    builder.transform = true;
    builder.pointMatrix = Camera::Matrix4f::CreateTranslation(0, 0.274f, 0);
    builder.AddBox({0.1f, 0.2f, 0.3f});
    builder.transform = false;
    // One reel on each side of the middle, with the roll of -90 and 90 turning their open halves
    // opposite ways.
    for (const float side : {-1.0f, 1.0f}) // The reels.
        builder.AddCylinder({.start = {-0.05f, 0.274f, side * 0.15f},
                             .end = {0.05f, 0.274f, side * 0.15f},
                             .startDiameter = 0.2f,
                             .endDiameter = 0.2f,
                             .openFraction = 0.5f,
                             .segmentCount = 10,
                             .rollAngle = side * 90,
                             .closeOpenSides = true});
    // Four segments rolled by 45 degrees make a square funnel. It starts at -0.21, half the depth
    // of the 0.42 box, and widens along -z, the way the camera looks.
    builder.AddCylinder({.start = {0, 0, -0.21f}, // The lens.
                         .end = {0, 0, -0.31f},
                         .startDiameter = 0.15f,
                         .endDiameter = 0.25f,
                         .noStartCap = true,
                         .noEndCap = true,
                         .segmentCount = 4,
                         .rollAngle = 45,
                         .closeOpenSides = true});
    return builder.Finish();
}

} // namespace

Camera::Camera(Project* project)
    : PatchedObject(Kind::Camera, OnPlots::Fixed, project, TypeValue::Camera, PatchId) {
    // Looking along -z from here, a focus at the default distance lies in the origin.
    transformation.Store(Matrix4f::CreateTranslation(0, 0, DefaultFocalDistance));
}

std::unique_ptr<Camera> Camera::CreateDefault(Project* project) {
    auto camera = std::make_unique<Camera>(project);
    camera->CreateBody();
    return camera;
}

// The shape depends on no numbers, so the key is the bare seed and the cameras of a project with a
// store share one mesh. The constructor doesn't call this; whoever creates a camera has to.
void Camera::CreateBody() {
    auto newBody = std::make_unique<Body>(GetProject());
    newBody->model.Store(StoredBodyModel::Generate(MeshKey(0xBC98A0DF),
                                                   Project::GetBodyModelStore(GetProject()), BuildCamera));
    body.Store(std::move(newBody));
}

// For stored values, which are repaired where IsFocalDistance would refuse: 5000 becomes 2000,
// while 0.05, NaN and infinity become 20.
float Camera::GetValidFocalDistance(float distance) {
    const bool isUsable = std::isfinite(distance) && distance >= MinFocalDistance;
    return isUsable ? std::min(distance, MaxFocalDistance) : DefaultFocalDistance;
}

float Camera::GetValidFieldOfView(float angle) {
    // NaN has to be caught first, for clamp would return it unchanged.
    return std::isnan(angle) ? 45 : std::clamp(angle, 0.1f, 179.0f);
}

// Navigation

Camera::Vector3f Camera::GetAxis(int row) const {
    return GetTransformation().GetAxis(row);
}

Camera::Vector3f Camera::GetFocusPoint() const {
    return CameraPose{GetTransformation(), focalDistance}.GetFocusPoint();
}

Camera::Matrix4f Camera::GetFocusTransformation() const {
    Vector3f up = GetAxis(1);
    return Matrix4f::CreateLookAt(GetTransformation().GetTranslation(), GetFocusPoint(), up);
}

// The rotation must have no translation. The factors apply from left to right: back along z by the
// distance, turned, then moved to the focus point. Without a turn, a focus of (1, 0, 0) and a
// distance of 5 put the camera at (1, 0, 5).
void Camera::SetFocus(const Matrix4f& rotation, const Vector3f& focusPoint, float distance) {
    if (!IsFocalDistance(distance))
        return;
    focalDistance = distance;
    SetTransformation(Matrix4f::CreateTranslation(0, 0, distance) * rotation *
                          Matrix4f::CreateTranslation(focusPoint),
                      false);
}

void Camera::LookAt(const Vector3f& eye, const Vector3f& target) {
    const CameraPose pose = CameraPose::LookAt(eye, target);
    if (!IsFocalDistance(pose.focalDistance))
        return;
    focalDistance = pose.focalDistance;
    SetTransformation(pose.transformation, false);
}

// Positive distances go backwards. The focal distance changes by the same amount, so the focus
// point stays: from 20, a distance of -5 moves 5 forwards and leaves 15.
void Camera::Dolly(float distance) {
    if (!IsFocalDistance(focalDistance + distance))
        return;
    focalDistance += distance;
    SetTransformation(Matrix4f::CreateTranslation(0, 0, distance) * GetTransformation(), false);
}

// Unlike Dolly, this leaves focalDistance alone, so the focus point travels with the camera. It
// refuses the same distances.
void Camera::MoveAlongAxis(float distance) {
    if (IsFocalDistance(focalDistance + distance))
        SetTransformation(Matrix4f::CreateTranslation(0, 0, distance) * GetTransformation(), false);
}

// Moves the eye towards a point given relative to the focus point without turning the camera. From
// (0, 0, 10) with the focus in the origin, a distance of 5 towards (7.5, 0, 0) leads to (3, 0, 6).
// The focal distance becomes 6 and the focus point (3, 0, 0), at the same depth as before.
void Camera::MoveTowards(float distance, const Vector3f& fromFocusPoint) {
    const Vector3f eye = GetTransformation().GetTranslation();
    const Vector3f focusPoint = GetFocusPoint();
    // Axis 2 points backwards, out of the picture.
    const Vector3f forwards = GetAxis(2).GetNormalized() * -1;
    const Vector3f newEye = eye + (focusPoint + fromFocusPoint - eye).GetNormalized() * distance;
    // The absolute value keeps the distance positive when the eye has passed the plane of the
    // focus point. An eye that ends up almost in that plane is refused by SetFocus.
    const float newFocalDistance = std::abs((newEye - focusPoint).Dot(forwards));
    SetFocus(GetTransformation().WithoutTranslation(), newEye + forwards * newFocalDistance,
             newFocalDistance);
}

void Camera::Pan(const Vector2f& offset) {
    CameraPose pose{GetTransformation(), focalDistance};
    pose.Pan(offset);
    // Only the transformation is taken back from the pose; focalDistance stays.
    SetTransformation(pose.transformation, false);
}

// Circles around the focus point. The direction leads from there to the eye and must be of unit
// length, or the eye would not be focalDistance away.
void Camera::LookFrom(const Vector3f& direction) {
    const Vector3f focusPoint = GetFocusPoint();
    SetTransformation(CameraPose::LookAt(focusPoint + direction * focalDistance, focusPoint).transformation,
                      false);
}

bool Camera::LooksFrom(const Vector3f& direction, const Vector3f& up) const {
    constexpr float HalfADegree = StoredDegree / 2;
    // Comparing the up axis as well rules out a camera that looks the right way but is rolled.
    return GetAxis(2).AngleTo(direction) <= HalfADegree && GetAxis(1).AngleTo(up) <= HalfADegree;
}

void Camera::SetTopView() {
    LookFrom({0, 1, 0});
}

void Camera::SetFrontView() {
    LookFrom({0, 0, 1});
}

void Camera::SetSideView() {
    LookFrom({-1, 0, 0});
}

// Turns the camera square to the nearest side of an object with this orientation, keeping the
// focus point and its distance.
void Camera::SetViewOfNearestSide(const Matrix4f& orientation) {
    Matrix4f turn = orientation.WithoutTranslation().RemoveScale();
    // A mirrored orientation would mirror the picture. Flipping x turns it into a pure rotation.
    if (turn.Determinant() < 0)
        turn = Matrix4f{{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}} * turn;
    const Vector3f forwards = GetAxis(2) * -1;
    const Vector3f directions[] = {{-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}, {0, 0, -1}, {0, 0, 1}};
    // These are directions of view in the object's space. For an unturned object, looking along
    // (0.6, 0, -0.8) is 53 degrees from +x but 37 from -z, so -z wins.
    const Vector3f& nearest = *std::ranges::min_element(directions, {}, [&](const Vector3f& direction) {
        return forwards.AngleTo(turn.TransformDirection(direction));
    });
    Matrix4f view = CameraPose::LookAt({}, nearest).transformation * turn;
    constexpr float Tolerance = 1e-3f;
    // An up axis that points down means the picture is upside down; negating x and y is half a
    // turn about the line of sight. The tolerance keeps rounding from flipping a view whose up
    // axis is level.
    if (view.GetAxis(1).y < -Tolerance)
        view = Matrix4f{{-1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}} * view;
    SetFocus(view, GetFocusPoint(), focalDistance);
}

bool Camera::IsTopView() const {
    // Looking straight down, y can't be up, so -z is at the top of the picture.
    return LooksFrom({0, 1, 0}, {0, 0, -1});
}

bool Camera::IsFrontView() const {
    return LooksFrom({0, 0, 1}, {0, 1, 0});
}

bool Camera::IsSideView() const {
    return LooksFrom({-1, 0, 0}, {0, 1, 0});
}

void Camera::ChooseFilterSet(FilterSet& filterSet, bool undo) {
    for (CameraHandler* const handler : handlers_)
        handler->FilterSetChosen(filterSet, undo);
}

// As an object

void Camera::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    // A mere change of owner leaves the registration as it is.
    if (!reparentOnly)
        control_.RegisterWithManager();
    PatchedObject::Attach(owner, byUndo, reparentOnly);
}

void Camera::Detach(bool byUndo) {
    control_.UnregisterFromManager();
    PatchedObject::Detach(byUndo);
}

void Camera::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    const bool isAboutDrawing = propertyId == DrawingChanged || propertyId == LightModelChanged ||
                                propertyId == PlotAppearanceChanged;
    // Once attached, only the camera of a view passes on changes that concern drawing.
    if (IsAttached() && isAboutDrawing && !isOfView)
        return;
    if (IsAttached() && propertyId == PatchModeId)
        AnnouncePatch(flags);
    PatchedObject::PropertyChanged(propertyId, flags);
    // The nested call meets the filter above, so for other cameras it ends there. It can't recurse
    // further, as DrawingChanged is a different id.
    if (IsAttached() && propertyId == VerticalFieldOfViewId)
        PropertyChanged(DrawingChanged, flags);
}

void Camera::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    // Any kind of object may be the source; what follows is for cameras alone.
    Object::CopyFrom(source, flags);
    if (source.GetKind() != Kind::Camera)
        return;
    const auto& camera = static_cast<const Camera&>(source);
    if (flags & CopyContent)
        name = camera.name;
    if (!(flags & CopyState))
        return;
    const auto fields = SetFields(camera, *this);
    fields(&Camera::verticalFieldOfView, &Camera::aspectRatio, &Camera::aspectFill);
    ListEffects(fields);
    ListExposure(fields);
    fields(&Camera::ambientLighting, &Camera::patchMode, &Camera::patchRange);
    ListPatchAngles(fields);
    focalDistance = camera.focalDistance;
    viewportAspect = camera.viewportAspect;
}

Extent Camera::GetBounds(const BoundsRequest& request) const {
    // The camera's own placement applies first, then the matrix of the request. Without a body the
    // extent is empty.
    return body.Get() ? body->GetBounds(GetTransformation() * request.matrix) : Extent();
}

void Camera::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitCamera(*this);
}

// Records

void Camera::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const uint32_t version = context.version;
    const auto fields = WriteFields(context, writer, *this);
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    fields(&Camera::focalDistance, &Camera::verticalFieldOfView);
    // Versions before AspectFill know the ratios up to 16:9. Later ones are written as Free, which
    // relies on the order of the enumerators.
    const bool isKnownAspect = version >= Since::AspectFill || aspectRatio.Get() <= AspectRatios::Ratio16To9;
    writer.Write<AspectRatios>(isKnownAspect ? aspectRatio.Get() : AspectRatios::Free);
    fields.Since(Since::AspectFill, &Camera::aspectFill);
    if (version < Since::FormerByte)
        writer.Write<uint8_t>(0);
    if (version >= Since::UnusedByte)
        writer.Write<uint8_t>(0);
    ListEffects(fields);
    if (version >= Since::EffectStrength) {
        // Deserialize uses the strength only if this flag is true.
        writer.Write<bool>(true);
        WriteProperty(writer, effectStrength);
    }
    fields(&Camera::ambientLighting);
    fields.Since(Since::AmbientColor, &Camera::ambientColor);
    ListExposure(fields);
    const PatchMode mode = GetPatchMode(patchMode.Get(), version);
    // A patch goes out only with the mode it was made for. When the version forces a lower mode,
    // the camera is written as unpatched.
    if (mode == patchMode.Get())
        patch.Serialize(writer);
    else
        UniversePatchProperty::SerializeUnpatched(writer);
    writer.Write<PatchMode>(mode);
    // Older versions store only a choice of two: 1 for exactly 6553.5, else 0. A range of 1000
    // therefore comes back as 655.35.
    if (version >= Since::PatchRange)
        WriteProperty(writer, patchRange);
    else
        writer.Write<uint32_t>(patchRange.Get() == CoarseRange);
    ListPatchAngles(fields);
}

std::unique_ptr<Object> Camera::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project& project) {
    const uint32_t version = context.version;
    auto camera = std::make_unique<Camera>(&project);
    const auto fields = ReadFields(context, reader, *camera);
    bool wasRepaired = false;
    camera->DeserializeFields(context, reader, nullptr, &wasRepaired);
    // Read in any case to keep the place in the stream, but dropped when the fields had to be
    // repaired.
    const auto storedFocalDistance = reader.Read<float>();
    if (!wasRepaired)
        camera->focalDistance = GetValidFocalDistance(storedFocalDistance);
    camera->verticalFieldOfView.Store(GetValidFieldOfView(reader.Read<float>()));
    fields(&Camera::aspectRatio);
    fields.Since(Since::AspectFill, &Camera::aspectFill);
    if (version < Since::FormerByte)
        reader.Read<uint8_t>();
    if (version >= Since::UnusedByte)
        reader.Read<uint8_t>();
    // Versions from EffectLevel up to UsedEffectLevel have a level in the stream that must be read
    // but doesn't count, so the default is put back.
    const float defaultLevel = camera->effectLevel.Get();
    ListEffects(fields);
    if (version < Since::UsedEffectLevel)
        camera->effectLevel.Store(defaultLevel);
    const bool hasStrength = version >= Since::EffectStrength && reader.Read<bool>();
    // The number follows the flag even when that is false, so it is read regardless.
    const float strength = version >= Since::EffectStrength ? reader.Read<float>() : 0;
    camera->effectStrength.Store(hasStrength ? strength : 0);
    fields(&Camera::ambientLighting);
    fields.Since(Since::AmbientColor, &Camera::ambientColor);
    ListExposure(fields);
    camera->patch.Deserialize(reader);
    ReadProperty(reader, camera->patchMode);
    if (version >= Since::PatchRange)
        ReadProperty(reader, camera->patchRange);
    else
        camera->patchRange.Store(reader.Read<uint32_t>() ? CoarseRange : FineRange);
    ListPatchAngles(fields);
    // The body isn't part of the record and is made anew.
    camera->CreateBody();
    return CompleteRecord<Object>(context, reader, std::move(camera));
}

std::unique_ptr<Camera> Camera::DeserializeOfView(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project& project) {
    std::unique_ptr<Object> object = Object::Deserialize(context, reader, project);
    // release hands the object over to the pointer of the derived type. An object of another kind
    // is destroyed on return, and the context fails.
    if (object && object->GetKind() == Kind::Camera)
        return std::unique_ptr<Camera>(static_cast<Camera*>(object.release()));
    context.SetFailure(U"A view without a camera.");
    return nullptr;
}

std::unique_ptr<Camera> Camera::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project& project) {
    if (block.GetName() != U"Camera")
        return nullptr;
    auto camera = std::make_unique<Camera>(&project);
    bool wasRepaired = false;
    camera->DeserializeFields(context, block, nullptr, &wasRepaired);
    // Starts from the present distance, which stays when the block has none.
    float value = camera->focalDistance;
    if (block.GetValue(context, U"FocalDistance", value) && !wasRepaired)
        camera->focalDistance = GetValidFocalDistance(value);
    ReadProperty(context, block, U"VerticalFieldOfView", camera->verticalFieldOfView);
    camera->verticalFieldOfView.Store(GetValidFieldOfView(camera->verticalFieldOfView.Get()));
    ReadProperty(context, block, U"AspectRatio", camera->aspectRatio);
    // The flag comes first and stands for an amount of 0.1 or 0. A BloomAmount, where there is
    // one, then replaces it.
    bool hasBloom = false;
    if (block.GetBool(context, U"BloomEffect", hasBloom))
        camera->bloomAmount.Store(hasBloom ? 0.1f : 0);
    ReadProperty(context, block, U"BloomAmount", camera->bloomAmount);
    ReadProperty(context, block, U"LaserFlickerEffect", camera->laserFlickerEffect);
    ReadProperty(context, block, U"AmbientLighting", camera->ambientLighting);
    ReadFlag(context, block, U"AutomaticExposure", camera->automaticExposure);
    ReadProperty(context, block, U"Exposure_v2", camera->exposure);
    camera->patch.ReadFromOwnerBlock(context, block);
    ReadProperty(context, block, U"PatchMode", camera->patchMode);
    // A missing precision counts as 0 and gives the fine range.
    uint32_t precision = 0;
    block.GetValue(context, U"PatchPrecision", precision);
    camera->patchRange.Store(precision ? CoarseRange : FineRange);
    camera->effectStrength.Store(0);
    camera->CreateBody();
    return context.IsFailed() ? nullptr : std::move(camera);
}

} // namespace Model::Base
