#include "Model/Wizards/Actor.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"

#include <iterator>
#include <span>
#include <vector>

namespace Model::Wizards {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;

const WizardClass Actor::Description{
    .type = Type::Actor,
    .typeValue = 0x1F0000,
    .create = [](Project* project) -> std::unique_ptr<Wizard> { return std::make_unique<Actor>(project); },
    .name = U"Actor",
    .seed = 0x9C47DC55,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"Height", &Actor::height),
               WizardField::Number(U"HairStyle", &Actor::hairStyle),
               WizardField::Flag(U"Moustache", &Actor::moustache, 1),
               WizardField::Flag(U"Beard", &Actor::beard, 1),
               WizardField::Number(U"ArmsPose", &Actor::armsPose),
               WizardField::Number(U"LegsPose", &Actor::legsPose),
               WizardField::Number(U"ShoeType", &Actor::shoeType),
               WizardField::Look(0, {.color = U"HairColor", .defaultColor = 0xFF1F1310}),
               WizardField::Look(1, {.color = U"SkinColor", .defaultColor = 0xFFFFE9CA}),
               WizardField::Look(4, {.color = U"ShirtColor", .defaultColor = 0xFFFFFFFF}),
               WizardField::Look(5, {.color = U"PantsColor", .defaultColor = 0xFF202020}),
               WizardField::Look(6, {.color = U"ShoeColor", .defaultColor = 0xFF282828})},
};

Actor::Actor(Project* project) : Wizard(project, Description) {
    AddPart(hair, HairId, WizardPart::MaterialAssignable);
    AddPart(skin, SkinId, WizardPart::MaterialAssignable);
    AddPart(eyes, EyesId, 0, {0xFFE9E2E2, 0.85f, 0});
    AddPart(lips, LipsId, 0, {0xFFD57B6F, 0.6f, 0});
    AddPart(shirt, ShirtId, WizardPart::MaterialAssignable);
    AddPart(pants, PantsId, WizardPart::MaterialAssignable);
    AddPart(shoes, ShoesId, WizardPart::MaterialAssignable);
}

namespace {

constexpr float ModelHeight = 1.75f; ///< The models of heads and hands belong to a figure of this height.

// In degrees, for the right side and the left one. Equal angles are mirrored.

struct ArmAngles {
    float raise, forwards;      // at the shoulder
    float elbowTurn, elbowBend; // turned by 45, it bends straight forwards
    float handBend, handTurn;
};
constexpr ArmAngles ArmAnglesOfPoses[][2] = {
    {{5, 0, 0, 5, 0, 0}, {5, 0, 0, 5, 0, 0}},
    {{90, 0, 0, 0, 0, -90}, {90, 0, 0, 0, 0, -90}},
    {{90, 30, 0, 5, 0, 0}, {90, -30, 0, 5, 0, 0}},
    {{70, 30, 110, 50, -30, -10}, {70, 30, 110, 50, -30, -10}},
    {{15, 5, 0, 65, 0, 0}, {30, -40, -30, 40, 10, 0}},
    {{65, 45, 55, 125, 0, 30}, {15, 0, 50, 85, 0, 0}},
    {{35, 20, -10, 80, 20, 30}, {25, -20, 50, 110, 60, -20}},
    {{125, 15, 70, 30, -20, 5}, {110, 10, 70, 30, -18, 10}},
    {{25, 30, 30, 70, -40, 80}, {35, 30, 30, 70, -30, 110}},
};

struct LegAngles {
    float hip, knee, foot;
};
constexpr LegAngles LegAnglesOfPoses[][2] = {
    {{0, 0, 0}, {0, 0, 0}},         {{-85, 5, -45}, {85, 5, -45}},    {{85, -80, 0}, {85, -85, 0}},
    {{-25, -5, 10}, {30, -25, 20}}, {{-20, -10, -10}, {55, -45, 20}}, {{0, 0, 0}, {10, -30, 11}},
};

/// Those of a pose that doesn't exist are 0.
template <typename Angles, size_t Count, typename Pose>
Angles GetAngles(const Angles (&poses)[Count][2], Pose pose, int side) {
    const auto index = static_cast<uint32_t>(pose);
    return index < Count ? poses[index][side] : Angles{};
}

Matrix4f Scale(float x, float y, float z) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1}};
}

Matrix4f Turn(const Vector3f& axis, float degrees) {
    return Matrix4f::CreateRotation(axis, degrees * StoredDegree);
}

Matrix4f About(const Vector3f& point, const Matrix4f& turn) {
    return Matrix4f::CreateTranslation(point * -1.0f) * turn * Matrix4f::CreateTranslation(point);
}

/// The arm and the leg of one side. The height of the figure is 1.
class Side {
public:
    Side(const Actor& actor, bool isLeft) : mirror(isLeft ? 1.0f : -1.0f) {
        constexpr Vector3f X{1, 0, 0};
        constexpr Vector3f Y{0, 1, 0};
        constexpr Vector3f Z{0, 0, 1};
        const ArmAngles arm = GetAngles(ArmAnglesOfPoses, actor.armsPose.Get(), isLeft);
        upperArm = About(shoulder, Turn(Z, -mirror * arm.raise) * Turn(Y, mirror * arm.forwards));
        forearm = About(elbow, Turn(X, arm.elbowBend) * Turn(Y, mirror * (45 - arm.elbowTurn))) * upperArm;
        hand = Matrix4f::CreateTranslation(mirror * 0.145f, 0.468f, 0.005f) *
               About(wrist, Turn(Z, mirror * arm.handBend) * Turn(Y, mirror * (arm.handTurn - 45))) * forearm;

        const LegAngles leg = GetAngles(LegAnglesOfPoses, actor.legsPose.Get(), isLeft);
        thigh = About(hip, Turn(X, leg.hip));
        shin = About(knee, Turn(X, leg.knee)) * thigh;
        foot = Matrix4f::CreateTranslation(mirror * 0.06f, 0.077f, 0) *
               About({0, 0.06f, 0}, Turn(X, leg.foot)) * shin;
    }

    const float mirror; ///< The right side is at negative x.

    // The joints of a figure that stands upright.

    const Vector3f shoulder{mirror * 0.11f, 0.82f, 0};
    const Vector3f elbow{mirror * 0.144f, 0.64f, 0};
    const Vector3f wrist{mirror * 0.144f, 0.46f, 0};
    const Vector3f hip{mirror * 0.053f, 0.476f, 0};
    const Vector3f knee{mirror * 0.059f, 0.258f, 0};
    const Vector3f ankle{mirror * 0.059f, 0.068f, 0};

    // From there into the pose. Hands and feet come from their own origins.

    Matrix4f upperArm, forearm, hand;
    Matrix4f thigh, shin, foot;
};

struct Ring {
    Vector3f centre;
    float diameter;
};

enum Caps : uint8_t { NoCaps = 0, StartCap = 1, EndCap = 2, BothCaps = 3 };

/// How a diameter changes along a tube that goes through rings: without an edge, and never beyond the rings.
class Profile {
public:
    explicit Profile(std::span<const Ring> rings) : rings_(rings), slopes_(rings.size()) {
        const auto getSlope = [&](size_t i) {
            return (rings[i + 1].diameter - rings[i].diameter) / GetLength(i);
        };
        slopes_.front() = getSlope(0);
        slopes_.back() = getSlope(rings.size() - 2);
        for (size_t i = 1; i + 1 < rings.size(); ++i) {
            const float before = getSlope(i - 1);
            const float after = getSlope(i);
            slopes_[i] = before * after > 0 ? 2 * before * after / (before + after) : 0;
        }
    }

    /// At a part of the way from one ring to the next.
    Ring GetRing(size_t i, float t) const {
        const float rise = rings_[i + 1].diameter - rings_[i].diameter;
        const float length = GetLength(i);
        const float diameter = rings_[i].diameter + rise * t * t * (3 - 2 * t) +
                               length * t * (1 - t) * (slopes_[i] * (1 - t) - slopes_[i + 1] * t);
        return {rings_[i].centre + (rings_[i + 1].centre - rings_[i].centre) * t, diameter};
    }
    float GetSlope(size_t i, float t) const {
        const float rise = rings_[i + 1].diameter - rings_[i].diameter;
        return 6 * rise / GetLength(i) * t * (1 - t) + slopes_[i] * (1 - t) * (1 - 3 * t) -
               slopes_[i + 1] * t * (2 - 3 * t);
    }
    /// To the next ring.
    float GetLength(size_t i) const { return (rings_[i + 1].centre - rings_[i].centre).GetLength(); }

private:
    std::span<const Ring> rings_;
    std::vector<float> slopes_;
};

/// Leans the normals of a cylinder so that they go over into those of its neighbours. `middle` lies on its
/// axis.
void SmoothNormals(BodyModel& model, uint32_t firstCorner, const Vector3f& middle, const Vector3f& axis,
                   float startSlope, float endSlope) {
    for (uint32_t i = firstCorner; i < model.normals.GetCount(); ++i) {
        const Vector3f outwards = model.normals[i] - axis * model.normals[i].Dot(axis);
        if (outwards.GetLength() < 0.1f)
            continue; // a cap
        const bool isStart = (model.positions[i] - middle).Dot(axis) < 0;
        model.normals[i] =
            (outwards.GetNormalized() - axis * ((isStart ? startSlope : endSlope) / 2)).GetNormalized();
    }
}

/// A smooth tube through rings, from tapered cylinders.
void AddTube(BodyModelBuilder& builder, std::initializer_list<Ring> rings, const Matrix4f& joint, Caps caps,
             float flattening = 0) {
    constexpr float Short = 0.021f; // needs no cylinders in between
    const Profile profile({rings.begin(), rings.size()});
    const size_t last = rings.size() - 2;
    for (size_t i = 0; i <= last; ++i) {
        const int steps = last > 0 && profile.GetLength(i) > Short ? 4 : 1;
        for (int step = 0; step < steps; ++step) {
            const float from = static_cast<float>(step) / static_cast<float>(steps);
            const float to = static_cast<float>(step + 1) / static_cast<float>(steps);
            const bool isStart = i == 0 && step == 0;
            const bool isEnd = i == last && step + 1 == steps;
            const Ring start = profile.GetRing(i, from);
            const Ring end = profile.GetRing(i, to);
            const Vector3f startCentre = joint.TransformPoint(start.centre);
            const Vector3f endCentre = joint.TransformPoint(end.centre);
            const uint32_t firstCorner = builder.GetModel().normals.GetCount();
            builder.AddCylinder({.start = startCentre,
                                 .end = endCentre,
                                 .startDiameter = start.diameter,
                                 .endDiameter = end.diameter,
                                 .flattening = flattening,
                                 .noStartCap = !isStart || !(caps & StartCap),
                                 .noEndCap = !isEnd || !(caps & EndCap),
                                 .hideStartRingEdges = !isStart,
                                 .hideEndRingEdges = !isEnd,
                                 .segmentCount = 20});
            SmoothNormals(builder.GetModel(), firstCorner,
                          builder.pointMatrix.TransformPoint((startCentre + endCentre) / 2),
                          (endCentre - startCentre).GetNormalized(), profile.GetSlope(i, from),
                          profile.GetSlope(i, to));
        }
    }
}

void AddTorso(BodyModelBuilder& builder) {
    AddTube(builder,
            {{{0, 0.45f, 0}, 0.13f},
             {{0, 0.476f, 0}, 0.22f},
             {{0, 0.651f, 0}, 0.22f},
             {{0, 0.826f, 0}, 0.27f},
             {{0, 0.849f, 0}, 0.20f},
             {{0, 0.86f, 0}, 0.06f}},
            {}, StartCap, 0.5f);
}

// Both halves of a limb go on beyond the joint between them, so that no gap opens when it bends.

void AddArm(BodyModelBuilder& builder, const Side& side) {
    const Vector3f along = (side.elbow - side.shoulder).GetNormalized();
    AddTube(builder,
            {{side.shoulder - along * 0.01f, side.mirror < 0 ? 0.035f : 0.031f},
             {side.shoulder, 0.062f},
             {side.elbow, 0.048f},
             {side.elbow + along * 0.01f, 0.03f}},
            side.upperArm, BothCaps);
    AddTube(builder,
            {{side.elbow + Vector3f{0, 0.01f, 0}, 0.03f},
             {side.elbow, 0.048f},
             {side.wrist + Vector3f{0, 0.01f, 0}, 0.034f},
             {side.wrist, 0.017f}},
            side.forearm, BothCaps);
}

void AddLeg(BodyModelBuilder& builder, const Side& side) {
    const Vector3f along = (side.knee - side.hip).GetNormalized();
    AddTube(builder,
            {{side.hip - along * 0.01f, 0.07f},
             {side.hip, 0.102f},
             {side.knee, 0.09f},
             {side.knee + along * 0.015f, 0.07f},
             {side.knee + along * 0.02f, 0.03f}},
            side.thigh, BothCaps);
    AddTube(builder,
            {{side.knee + Vector3f{0, 0.02f, 0}, 0.03f},
             {side.knee + Vector3f{0, 0.015f, 0}, 0.07f},
             {side.knee, 0.09f},
             {side.ankle, 0.063f}},
            side.shin, StartCap);
}

} // namespace

bool Actor::SharesMeshes() const {
    return GetServices().modelResources;
}

void Actor::BuildPart(const WizardPart& part, BodyModelBuilder& builder) const {
    const Side right(*this, false);
    const Side left(*this, true);
    const bool hasHeels = shoeType.Get() == ShoeStyles::HighHeels;
    const float size = height.Get();
    const Matrix4f body = Matrix4f::CreateTranslation(0, hasHeels ? 0.024f : 0, 0) * Scale(size, size, size);

    builder.transform = true;
    builder.pointMatrix = body;
    if (part.partId == SkinId) {
        AddTube(builder, {{{0, 0.841f, 0}, 0.088f}, {{0, 0.9f, 0}, 0.071f}}, {}, NoCaps, 0.15f);
    } else if (part.partId == ShirtId) {
        AddTorso(builder);
        AddArm(builder, right);
        AddArm(builder, left);
    } else if (part.partId == PantsId) {
        AddLeg(builder, right);
        AddLeg(builder, left);
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);

    // The models are smooth, and bring the few outlines that they need. They have no tangents.
    const ModelResources* const resources = GetServices().modelResources;
    if (!resources)
        return;
    builder.GetModel().tangents.Release();
    using Model = ModelResources::ActorPart;
    const auto add = [&](Model model, const Matrix4f& place) {
        builder.pointMatrix = place;
        builder.AddBodyModel(resources->GetActorPart(model));
    };
    const float scale = size / ModelHeight;
    const Matrix4f head =
        Matrix4f::CreateTranslation(0, hasHeels ? 1.572f : 1.53f, 0.02f) * Scale(scale, scale, scale);
    const auto addHand = [&](Model model, const Side& side, bool mirrors) {
        constexpr float Unit = 1 / ModelHeight;
        add(model, Scale(mirrors ? -Unit : Unit, Unit, Unit) * side.hand * body);
    };
    const auto addToFeet = [&](Model model) {
        add(model, right.foot * body);
        add(model, Scale(-1, 1, 1) * left.foot * body);
    };
    switch (part.partId) {
    case HairId:
        if (hairStyle.Get() == HairStyles::Short)
            add(Model::HeadHairShort, head);
        else if (hairStyle.Get() == HairStyles::Long)
            add(Model::HeadHairLong, head);
        if (moustache.Get())
            add(Model::HeadMoustache, head);
        if (beard.Get())
            add(Model::HeadBeard, head);
        break;
    case SkinId: {
        const bool hasFist = armsPose.Get() == ArmPoses::RaisedFist;
        add(Model::HeadBase, head);
        addHand(hasFist ? Model::HandClosedLeft : Model::HandOpenRight, right, hasFist);
        addHand(Model::HandOpenRight, left, true);
        break;
    }
    case EyesId:
        add(Model::HeadEyes, head);
        break;
    case LipsId:
        add(Model::HeadLips, head);
        break;
    case PantsId:
        if (shoeType.Get() == ShoeStyles::Plain)
            addToFeet(Model::ShoePlainRightFoot);
        break;
    case ShoesId:
        if (shoeType.Get() == ShoeStyles::Plain) {
            addToFeet(Model::ShoePlainRight);
            addToFeet(Model::ShoePlainRightHeel);
        } else if (hasHeels) {
            addToFeet(Model::ShoeHighHeelRightFoot);
            addToFeet(Model::ShoeHighHeelRight);
        }
        break;
    }
}

} // namespace Model::Wizards
