/*
 * Gives each specific visit a default that passes the item on to a more general one: VisitObject
 * for what stands in the scene as an object, VisitSynchronizedItem for the rest. A visitor can
 * thus override just the general method. One that overrides a specific visit cuts this path and
 * has to call the general method itself, as ReferenceResolver does for annotations.
 */
#include "Model/Base/ProjectVisitor.h"

#include "Model/Base/Annotation.h"
#include "Model/Base/Camera.h"
#include "Model/Base/EnvironmentImage.h"
#include "Model/Base/FocusPlane.h"
#include "Model/Base/FrameList.h"
#include "Model/Base/Gobo.h"
#include "Model/Base/Group.h"
#include "Model/Base/Material.h"
#include "Model/Base/PlotSymbol.h"

namespace Model::Base {

void ProjectVisitor::VisitAnnotation(Annotation& annotation) {
    VisitObject(annotation);
}

void ProjectVisitor::VisitCamera(Camera& camera) {
    VisitObject(camera);
}

void ProjectVisitor::VisitEnvironmentImage(EnvironmentImage& image) {
    VisitObject(image);
}

void ProjectVisitor::VisitFocusPlane(FocusPlane& plane) {
    VisitObject(plane);
}

void ProjectVisitor::VisitGroup(Group& group) {
    VisitObject(group);
}

void ProjectVisitor::VisitFrameList(FrameList& list) {
    VisitSynchronizedItem(list);
}

void ProjectVisitor::VisitGobo(Gobo& gobo) {
    VisitSynchronizedItem(gobo);
}

void ProjectVisitor::VisitMaterial(Material& material) {
    VisitSynchronizedItem(material);
}

void ProjectVisitor::VisitPlotSymbol(PlotSymbol& symbol) {
    VisitSynchronizedItem(symbol);
}

} // namespace Model::Base
