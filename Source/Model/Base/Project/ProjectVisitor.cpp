/*
 * Passes each visited item on from the operation of its own class to that of a more general one,
 * so that a visitor can override at the level it cares about. A lighting fixture takes two steps,
 * from `VisitLightingFixture` over `VisitFixture` to `VisitObject`; library items end at
 * `VisitSynchronizedItem` and items of plots at `VisitPlotItem`. An override cuts the chain at its
 * place unless it calls the base version itself. The classes' headers are included because a
 * reference converts to its base only where the class is complete.
 */
#include "Model/Base/Project/ProjectVisitor.h"

#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotView.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Base {

void ProjectVisitor::VisitAnnotation(Annotation& annotation) {
    VisitObject(annotation);
}

void ProjectVisitor::VisitCamera(Camera& camera) {
    VisitObject(camera);
}

void ProjectVisitor::VisitEffectFixture(EffectFixture& fixture) {
    VisitFixture(fixture);
}

void ProjectVisitor::VisitEnvironmentImage(EnvironmentImage& image) {
    VisitObject(image);
}

// The step between objects and the four operations that call it: effect and motion fixtures,
// lighting fixtures and lighting shapes.
void ProjectVisitor::VisitFixture(Fixture& fixture) {
    VisitObject(fixture);
}

void ProjectVisitor::VisitFocusPlane(FocusPlane& plane) {
    VisitObject(plane);
}

// Hands on the group itself only; its members are not walked from here.
void ProjectVisitor::VisitGroup(Group& group) {
    VisitObject(group);
}

void ProjectVisitor::VisitLightingFixture(LightingFixture& fixture) {
    VisitFixture(fixture);
}

// Goes past `VisitLightingFixture`, so a visitor that overrides only that one misses the shapes.
void ProjectVisitor::VisitLightingShape(LightingShape& shape) {
    VisitFixture(shape);
}

void ProjectVisitor::VisitMeasure(Measure& measure) {
    VisitObject(measure);
}

// Handles count as objects of their own: an override of `VisitMeasure` does not get them. The same
// holds for `VisitSnapperHandle` and `VisitSnapper`.
void ProjectVisitor::VisitMeasureHandle(MeasureHandle& handle) {
    VisitObject(handle);
}

void ProjectVisitor::VisitMotionFixture(MotionFixture& fixture) {
    VisitFixture(fixture);
}

void ProjectVisitor::VisitRasterImage(RasterImage& image) {
    VisitObject(image);
}

void ProjectVisitor::VisitReflectionPlane(ReflectionPlane& plane) {
    VisitObject(plane);
}

void ProjectVisitor::VisitReportItem(ReportItem& item) {
    VisitObject(item);
}

void ProjectVisitor::VisitSmoke(Smoke& smoke) {
    VisitObject(smoke);
}

void ProjectVisitor::VisitSnapper(Snapper& snapper) {
    VisitObject(snapper);
}

void ProjectVisitor::VisitSnapperHandle(SnapperHandle& handle) {
    VisitObject(handle);
}

void ProjectVisitor::VisitStatic(Static& item) {
    VisitObject(item);
}

void ProjectVisitor::VisitSymbol(Symbol& symbol) {
    VisitObject(symbol);
}

void ProjectVisitor::VisitTruss(Truss& truss) {
    VisitObject(truss);
}

void ProjectVisitor::VisitWizard(Wizards::Wizard& wizard) {
    VisitObject(wizard);
}

// From here on the chains no longer lead to `VisitObject`. A visitor that wants library items has
// to override `VisitSynchronizedItem` or the specific operation.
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

void ProjectVisitor::VisitPlotLayerKey(Plots::PlotLayerKey& key) {
    VisitPlotItem(key);
}

// The key is an item of a plot, while the symbol in `VisitPlotSymbol` is a library item, so the
// two end at different general operations.
void ProjectVisitor::VisitPlotSymbolKey(Plots::PlotSymbolKey& key) {
    VisitPlotItem(key);
}

void ProjectVisitor::VisitPlotView(Plots::PlotView& view) {
    VisitPlotItem(view);
}

} // namespace Model::Base
