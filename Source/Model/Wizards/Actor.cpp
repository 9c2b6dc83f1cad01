/*
 * Builds the figure of a person part by part, from meshes of the resources and from clothes made
 * to fit its pose. For each part, BuildPart poses both sides anew from the tables of angles. Side
 * turns the angles into matrices for a figure of height 1, and GetPose passes the joints on to the
 * clothes. Everything is then scaled to the wanted height. Matrices apply from left to right: the
 * leftmost factor acts on a point first, so a limb's own turn stands before that of the limb it
 * hangs on.
 */
#include "Model/Wizards/Actor.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Wizards/Clothes.h"

#include <algorithm>
#include <cmath>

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

// The order matters: the numbers of the looks in Description count these parts from 0, so that 4
// is the shirt and 6 the shoes. Eyes, lips and features have no look there and get fixed ones
// here.
Actor::Actor(Project* project) : Wizard(project, Description) {
    AddPart(hair, HairId, WizardPart::MaterialAssignable);
    AddPart(skin, SkinId, WizardPart::MaterialAssignable);
    AddPart(eyes, EyesId, 0, {0xFFE9E2E2, 0.85f, 0});
    AddPart(lips, LipsId, 0, {0xFFD57B6F, 0.6f, 0});
    AddPart(shirt, ShirtId, WizardPart::MaterialAssignable);
    AddPart(pants, PantsId, WizardPart::MaterialAssignable);
    AddPart(shoes, ShoesId, WizardPart::MaterialAssignable);
    AddPart(features, FeaturesId, 0, {0xFF140D0A, 0.85f, 0});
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
// All three turn about the x axis, so they add up along the leg. In the third pose, the right shin
// is at 85 - 80 = 5 degrees from upright and the left one at 85 - 85 = 0, as for someone who sits.
constexpr LegAngles LegAnglesOfPoses[][2] = {
    {{0, 0, 0}, {0, 0, 0}},         {{-85, 5, -45}, {85, 5, -45}},    {{85, -80, 0}, {85, -85, 0}},
    {{-25, -5, 10}, {30, -25, 20}}, {{-20, -10, -10}, {55, -45, 20}}, {{0, 0, 0}, {10, -30, 11}},
};

/// Those of a pose that doesn't exist are 0.
template <typename Angles, size_t Count, typename Pose>
Angles GetAngles(const Angles (&poses)[Count][2], Pose pose, int side) {
    // The index is unsigned, so one comparison covers any number from a file.
    const auto index = static_cast<uint32_t>(pose);
    return index < Count ? poses[index][side] : Angles{};
}

Matrix4f Scale(float x, float y, float z) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1}};
}

Matrix4f Turn(const Vector3f& axis, float degrees) {
    return Matrix4f::CreateRotation(axis, degrees * StoredDegree);
}

// Moves the point to the origin, turns there and moves back, so the point itself stays where it
// is.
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
        // The arm is raised sideways first and then swung about the vertical axis. With raise 0
        // the second turn only twists it.
        upperArm = About(shoulder, Turn(Z, -mirror * arm.raise) * Turn(Y, mirror * arm.forwards));
        // The elbow bends first, and the turn about y then chooses the direction of the bend. The
        // upper arm comes last and carries the forearm along.
        forearm = About(elbow, Turn(X, arm.elbowBend) * Turn(Y, mirror * (45 - arm.elbowTurn))) * upperArm;
        // The translation puts the hand from its own origin to the wrist of the upright figure.
        // The 45 degrees here undo those of the forearm: with a straight elbow and wrist, the hand
        // turns by handTurn - elbowTurn against the upper arm. In the second pose, that is -90 - 0
        // = -90.
        hand = Matrix4f::CreateTranslation(mirror * 0.145f, 0.468f, 0.005f) *
               About(wrist, Turn(Z, mirror * arm.handBend) * Turn(Y, mirror * (arm.handTurn - 45))) * forearm;

        legAngles = GetAngles(LegAnglesOfPoses, actor.legsPose.Get(), isLeft);
        // From the foot's own origin to the ankle, then turned at ankle, knee and hip in this
        // order. The ankle's point can do with x = 0, since a turn about the x axis doesn't change
        // x.
        foot = Matrix4f::CreateTranslation(mirror * 0.06f, 0.077f, 0) *
               About({0, 0.06f, 0}, Turn(X, legAngles.foot)) * About(knee, Turn(X, legAngles.knee)) *
               About(hip, Turn(X, legAngles.hip));
    }

    // It must stay the first member: the joints below are computed from it, and members are
    // initialised in the order of their declaration. They are all set before the constructor's
    // body uses them.
    const float mirror; ///< The right side is at negative x.

    // The joints of a figure that stands upright.

    const Vector3f shoulder{mirror * 0.11f, 0.82f, 0};
    const Vector3f elbow{mirror * 0.144f, 0.64f, 0};
    const Vector3f wrist{mirror * 0.144f, 0.46f, 0};
    const Vector3f hip{mirror * 0.053f, 0.476f, 0};
    const Vector3f knee{mirror * 0.059f, 0.258f, 0};

    // From there into the pose. Hands and feet come from their own origins.

    Matrix4f upperArm, forearm, hand;
    Matrix4f foot;
    LegAngles legAngles;
};

/// In the millimetres of a figure of 1.75 m.
Pose GetPose(const Side& right, const Side& left) {
    Pose pose;
    for (const Side* const side : {&right, &left}) {
        const auto place = [](const Matrix4f& limb, const Vector3f& joint) {
            return limb.TransformPoint(joint) * (ModelHeight / Cloth::Unit);
        };
        const bool isLeft = side == &left;
        // The elbow is the fixed point of the forearm's own turn, so the matrix of the upper arm
        // is enough for it; the wrist needs that of the forearm. The last value is where the front
        // of the upper arm faces.
        pose.arms[isLeft] = {place(side->upperArm, side->shoulder), place(side->upperArm, side->elbow),
                             place(side->forearm, side->wrist), side->upperArm.TransformDirection({0, 0, 1})};
        // Clothes take the legs as angles, and the foot's angle isn't passed on.
        pose.legs[isLeft] = {side->legAngles.hip, side->legAngles.knee};
    }
    return pose;
}

} // namespace

// The pointer counts as false when it is null. What is built then lacks head, hands and feet, and
// must not stand for a complete figure.
bool Actor::SharesMeshes() const {
    return GetServices().modelResources;
}

void Actor::BuildPart(const WizardPart& part, BodyModelBuilder& builder) const {
    const Side right(*this, false);
    const Side left(*this, true);
    const bool hasHeels = shoeType.Get() == ShoeStyles::HighHeels;
    const float size = height.Get();
    // Heels lift the figure before it is scaled, so the lift grows with the height: at 1.75 it is
    // 0.024 * 1.75 = 0.042. That equals the difference between the two heights of the head below,
    // 1.572 - 1.53, and these numbers must change together.
    const Matrix4f body = Matrix4f::CreateTranslation(0, hasHeels ? 0.024f : 0, 0) * Scale(size, size, size);

    builder.transform = true;
    if (part.partId == ShirtId || part.partId == PantsId) {
        constexpr float Scaling = Cloth::Unit / ModelHeight;
        // Undoes the factor of GetPose, which brings the clothes back to height 1, where the body
        // matrix applies.
        builder.pointMatrix = Scale(Scaling, Scaling, Scaling) * body;
        const Pose pose = GetPose(right, left);
        (part.partId == ShirtId ? CreateShirt(pose) : CreateTrousers(pose)).Build(builder);
    }

    // Trousers go on from here, because the feet in plain shoes belong to the same part.
    const ModelResources* const resources = GetServices().modelResources;
    if (!resources)
        return;
    using Model = ModelResources::ActorPart;
    const auto add = [&](Model model, const Matrix4f& place) {
        builder.pointMatrix = place;
        const BodyModel& mesh = resources->GetActorPart(model);
        builder.AddBodyModel(mesh);
        // Lines are placed by hand, with the same matrix as the mesh.
        for (const auto& [start, end, value] : mesh.lines)
            builder.GetModel().lines.Add({place.TransformPoint(start), place.TransformPoint(end), value});
    };
    const float scale = size / ModelHeight;
    // The head is placed in the measures of its model, for a height of 1.75, and needs only the
    // ratio of the heights. It ignores the poses.
    const Matrix4f head =
        Matrix4f::CreateTranslation(0, hasHeels ? 1.572f : 1.53f, 0.02f) * Scale(scale, scale, scale);
    const auto addHand = [&](Model model, const Side& side, bool mirrors) {
        // Hand models are brought to height 1 before the side's matrix, which expects that. A
        // negative x makes a right hand of a left one and the reverse.
        constexpr float Unit = 1 / ModelHeight;
        add(model, Scale(mirrors ? -Unit : Unit, Unit, Unit) * side.hand * body);
    };
    // Models of feet and shoes already have the measure of height 1. They are right ones, so the
    // left side mirrors them before it places them.
    const auto addToFeet = [&](Model model) {
        add(model, right.foot * body);
        add(model, Scale(-1, 1, 1) * left.foot * body);
    };
    switch (part.partId) {
    case HairId:
        // Any other style leaves the head bald, but moustache and beard are added regardless.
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
        // The only closed hand is a left one, so for the right side it is mirrored. The open one
        // is a right hand and is mirrored for the left side, which never has a fist.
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
    case FeaturesId:
        add(Model::HeadFeatures, head);
        break;
    case PantsId:
        // With high heels the feet are in the part of the shoes instead, and with neither style
        // there are none.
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
