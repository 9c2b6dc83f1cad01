/*
 * Sets the layer or the motion fixture of objects through small visitors, either for a whole
 * project under a filter or for a single object with its contents. Each public method opens a
 * write transaction first and keeps it until the visit is over.
 */
#include "Model/Operations/Selection/AssignOperation.h"

#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::FilterMode;
using Base::Layer;
using Base::MotionFixture;
using Base::Object;
using Base::Project;
using Base::Selection::ObjectVisitor;

namespace {

/// Labels take the layer of their object by themselves.
ObjectVisitor MakeLayerVisitor(FilterMode filterMode, Layer* layer) {
    return ObjectVisitor(
        [layer](Object& object) {
            // Objects that are already in the layer are left alone, so they get no needless
            // change.
            if (object.GetKind() != Object::Kind::Annotation && object.layer.Get() != layer)
                object.layer.Set(layer, true);
        },
        filterMode);
}

ObjectVisitor MakeMotionVisitor(FilterMode filterMode, MotionFixture* fixture) {
    return ObjectVisitor(
        [fixture](Object& object) {
            // Leaving out the fixture itself keeps it from carrying itself when it is among the
            // objects. With null, that test excludes nothing.
            if (&object != fixture && !object.IsLabelOrHandle() && object.motionFixture.Get() != fixture)
                object.motionFixture.Set(fixture, true);
        },
        filterMode);
}

} // namespace

void AssignOperation::SetLayer(Project& project, FilterMode filterMode, Layer* layer) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    MakeLayerVisitor(filterMode, layer).VisitProject(project);
}

void AssignOperation::SetLayer(Object& object, Layer* layer) {
    const Base::DocumentWriteTransactionLock transaction(object.GetDocument());
    // Contents are taken whether they are selected or not.
    MakeLayerVisitor(FilterMode::All, layer).VisitObject(object);
}

void AssignOperation::SetMotionFixture(Project& project, FilterMode filterMode, MotionFixture* fixture) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    MakeMotionVisitor(filterMode, fixture).VisitProject(project);
}

void AssignOperation::SetMotionFixture(Object& object, MotionFixture* fixture) {
    const Base::DocumentWriteTransactionLock transaction(object.GetDocument());
    MakeMotionVisitor(FilterMode::All, fixture).VisitObject(object);
}

} // namespace Model::Operations
