#pragma once

#include "Core/Destructable.h"
#include "Model/Base/Records/FilterMode.h"

namespace Model::Plots {
class Plot;
class PlotItem;
class PlotLayerKey;
class PlotSymbolKey;
class PlotView;
} // namespace Model::Plots

namespace Model::Reports {
class Report;
}

namespace Model::Wizards {
class Wizard;
}

namespace Model::Base {

class Annotation;
class Camera;
class EffectFixture;
class EnvironmentImage;
class Filter;
class Fixture;
class FocusPlane;
class FrameList;
class Gobo;
class Group;
class LightingFixture;
class LightingFixtureWheel;
class LightingShape;
class Material;
class Measure;
class MeasureHandle;
class MediaPlayer;
class MotionFixture;
class Object;
class PlotSymbol;
class RasterImage;
class ReflectionPlane;
class ReportItem;
class SimulatorView;
class Smoke;
class Snapper;
class SnapperHandle;
class Static;
class Symbol;
class SynchronizedItem;
class TextureGenerator;
class Truss;
class VideoCapture;

/// Is handed everything that a project stores, each class by an operation of its own. Those of specific
/// classes call the more general one: who overrides `VisitObject` alone gets every object once.
///
/// Each class adds its operation here.
class ProjectVisitor : public Core::Destructable {
public:
    /// What else than objects it gets.
    enum class Scope {
        Everything,
        Annotations,
        Nothing,
    };

    // Around each object, whatever the filter says. `EnterGroup` and `LeaveGroup` come inside of the others.

    virtual void BeginObject(Object&) {}
    virtual void EnterGroup(Group&) {}
    virtual void LeaveGroup(Group&) {}
    virtual void EndObject(Object&) {}

    virtual void VisitObject(Object&) {}
    virtual void VisitAnnotation(Annotation& annotation);
    virtual void VisitCamera(Camera& camera);
    virtual void VisitEffectFixture(EffectFixture& fixture);
    virtual void VisitEnvironmentImage(EnvironmentImage& image);
    virtual void VisitFixture(Fixture& fixture);
    virtual void VisitFocusPlane(FocusPlane& plane);
    virtual void VisitGroup(Group& group);
    virtual void VisitLightingFixture(LightingFixture& fixture);
    virtual void VisitLightingShape(LightingShape& shape);
    virtual void VisitMeasure(Measure& measure);
    virtual void VisitMeasureHandle(MeasureHandle& handle);
    virtual void VisitMotionFixture(MotionFixture& fixture);
    virtual void VisitRasterImage(RasterImage& image);
    virtual void VisitReflectionPlane(ReflectionPlane& plane);
    virtual void VisitReportItem(ReportItem& item);
    virtual void VisitSmoke(Smoke& smoke);
    virtual void VisitSnapper(Snapper& snapper);
    virtual void VisitSnapperHandle(SnapperHandle& handle);
    virtual void VisitStatic(Static& item);
    virtual void VisitSymbol(Symbol& symbol);
    virtual void VisitTruss(Truss& truss);
    virtual void VisitWizard(Wizards::Wizard& wizard);

    /// Its camera follows, as an object.
    virtual void VisitSimulatorView(SimulatorView&) {}

    /// Every library item of which a project holds copies.
    virtual void VisitSynchronizedItem(SynchronizedItem&) {}
    virtual void VisitFrameList(FrameList& list);
    virtual void VisitGobo(Gobo& gobo);
    /// Of the project's own list, and of objects.
    virtual void VisitMaterial(Material& material);
    virtual void VisitPlotSymbol(PlotSymbol& symbol);

    /// Before what it holds.
    virtual void VisitLightingFixtureWheel(LightingFixtureWheel&) {}
    /// Of a frame.
    virtual void VisitFilter(Filter&) {}
    virtual void VisitTextureGenerator(TextureGenerator&) {}
    virtual void VisitMediaPlayer(MediaPlayer&) {}
    virtual void VisitVideoCapture(VideoCapture&) {}

    /// Its items follow.
    virtual void VisitPlot(Plots::Plot&) {}
    virtual void VisitPlotItem(Plots::PlotItem&) {}
    virtual void VisitPlotLayerKey(Plots::PlotLayerKey& key);
    /// The symbols of its rows follow.
    virtual void VisitPlotSymbolKey(Plots::PlotSymbolKey& key);
    virtual void VisitPlotView(Plots::PlotView& view);
    virtual void VisitReport(Reports::Report&) {}

    FilterMode filterMode = FilterMode::All;
    Scope scope = Scope::Everything;
};

} // namespace Model::Base
