#include "Model/Operations/Placement/TransformOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Operations/Placement/GetCenterOperation.h"

namespace Model::Operations {

using Base::Object;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Kind = Object::Kind;
using TransformMode = Object::TransformMode;

namespace {

/// What the move does to an object at this point.
Matrix4f GetMatrixAt(const TransformOperation::Move& move, const Vector3f& point) {
    switch (move.mode) {
    case TransformMode::AboutObject:
        return Matrix4f::CreateTranslation(point * -1) * move.matrix * Matrix4f::CreateTranslation(point);
    case TransformMode::PositionOnly:
        return Matrix4f::CreateTranslation(move.matrix.TransformPoint(point) - point);
    default:
        return move.matrix;
    }
}

} // namespace

void TransformOperation::Run(Base::Project& project, const Move& move, Base::FilterMode filterMode) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    TransformOperation(move, filterMode).VisitProject(project);
}

/// Groups always, since their members may be wanted.
bool TransformOperation::Filter(const Object& object) const {
    return object.GetKind() == Kind::Group || IsWanted(object);
}

/// What does the same to the object before it is moved. With its motion fixture it goes along anyway.
Matrix4f TransformOperation::GetUnmoved(const Matrix4f& matrix, const Object& object) const {
    const Object* outermost = &object;
    while (const Object* const fixture = outermost->FindMotionFixture()) {
        if (!IsWanted(*fixture) || fixture->IsInMotionFixtureCycle())
            break;
        outermost = fixture;
    }
    const Matrix4f& motion = outermost->GetRelativeTransformation();
    Matrix4f back = motion;
    return back.Invert() ? motion * matrix * back : matrix;
}

void TransformOperation::Visit(Object& object) {
    const bool isInGroup = GetGroupDepth() > 0;
    if (object.GetKind() == Kind::Group) {
        if (!isInGroup)
            memberMatrix_ = GetMatrixAt(move_, GetCenterOperation::Run(object));
        if (!IsWanted(object))
            return;
    }
    const bool isLoneLabel = object.GetKind() == Kind::Annotation &&
                             !IsWanted(static_cast<const Base::Annotation&>(object).GetAnnotated());
    // A group moves as its members do: so they keep their places in it, also in other scenes.
    const bool isOfGroup = object.GetKind() == Kind::Group || (isInGroup && !isLoneLabel);
    const TransformMode mode = isOfGroup ? TransformMode::AboutOrigin : move_.mode;
    const Matrix4f& matrix = isOfGroup ? memberMatrix_ : move_.matrix;
    const bool isUnmoved = !move_.isMoved || move_.mode != TransformMode::AboutOrigin;
    object.Transform(move_.space, isUnmoved ? matrix : GetUnmoved(matrix, object), mode, move_.undo);
}

} // namespace Model::Operations
