// What views draw of objects without a body: icons and diagrams. On the left plain, then highlighted and
// selected; above as wireframe, below on paper from the front.
#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

namespace Gallery {
namespace {

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using EffectKind = EffectFixture::EffectKind;
using MeasureType = Measure::MeasureType;
using MotionType = MotionFixture::MotionType;
using SnapperType = Snapper::SnapperType;

constexpr int Width = 1280;
constexpr int Height = 680;

/// One of each, in rows that are seen from the front.
class Collection {
public:
    Collection() {
        auto& style = builder_.AddNamed(builder_.project->plotStyles, U"Large");
        style.symbolTextSize.Set(0.3f, false);
        style.trussTextSize.Set(0.2f, false);
        layer_ = &builder_.AddNamed(builder_.project->layers, U"Icons");
        layer_->screenColor.Set(0xFFFFC860, false);
        layer_->paperColor.Set(0xFF005090, false);
        AddLamps();
        AddSpaces();
        AddFixtures();
        AddSnappers();
        AddMeasures();
    }

    /// It takes the project.
    std::unique_ptr<Project> Finish() { return builder_.Finish(); }

private:
    static constexpr float ColumnWidth = 4;

    void BeginRow(float y) { next_ = {-3 * ColumnWidth, y, 0}; }

    /// At the next place of the row. Flat things are tilted, so that they are seen.
    void Place(Object& object, float tilt = 0) {
        object.layer.Set(layer_, false);
        object.SetTransformation(
            Matrix4f::CreateRotation({1, 0, 0}, tilt) * Matrix4f::CreateTranslation(next_), false);
        next_.x += ColumnWidth;
    }

    /// Dark, at half, at full, with a closed shutter, and with something of everything in the beam.
    void AddLamps() {
        using Features = std::vector<std::pair<uint32_t, float>>;
        builder_.AddNamed(builder_.project->universes, U"Stage");
        BeginRow(12);
        for (const Features& features :
             {Features{}, Features{{Fixture::DimmerFeature, 0.5f}}, Features{{Fixture::DimmerFeature, 1}},
              Features{{Fixture::DimmerFeature, 1}, {Fixture::ShutterFeature, -1}},
              Features{{Fixture::DimmerFeature, 0.8f},
                       {Fixture::BladeInsertionFeature, 0.3f},
                       {Fixture::IrisFeature, 0.5f},
                       {Fixture::CyanFlagFeature, 0.5f},
                       {Fixture::FrostFeature, 1}}}) {
            auto& lamp = static_cast<LightingFixture&>(
                *builder_.project->objects.AppendWithoutUndo(SampleFixtures::CreateMovingHead(builder_)));
            Place(lamp);
            for (const auto& [feature, value] : features)
                lamp.RequestFeature(feature, 0, value, false, nullptr);
            lamp.channel.Set(98 + static_cast<uint32_t>(next_.x / ColumnWidth), false);
            lamp.consoleStatus1.Set(features.size() > 1, false);
            lamp.consoleStatus2.Set(features.size() > 2, false);
        }
    }

    void AddSpaces() {
        BeginRow(9);
        Camera& camera = *builder_.AddView({}, {0, 0, -1}).camera.Get();
        camera.focalDistance = 2;
        Place(camera, 0.5f);
        Place(builder_.AddObject<EnvironmentImage>());
        Place(builder_.AddObject<ReportItem>());
        auto& haze = builder_.AddObject<Smoke>();
        haze.width.Set(9, false);
        haze.height.Set(2, false);
        haze.depth.Set(9, false);
        Place(haze);
        auto& group = builder_.AddObject<Group>();
        Place(group);
        auto& focus = builder_.AddObject<FocusPlane>();
        focus.width.Set(3, false);
        focus.height.Set(2, false);
        focus.gridWidth.Set(0.5f, false);
        focus.gridHeight.Set(0.5f, false);
        Place(focus, -0.7f);
        auto& mirror = builder_.AddObject<ReflectionPlane>();
        mirror.width.Set(3, false);
        mirror.depth.Set(2, false);
        Place(mirror, -0.7f);
    }

    MotionFixture& AddMotion(MotionType type) {
        auto& fixture = builder_.AddObject<MotionFixture>();
        fixture.motionType = type;
        Place(fixture, -0.5f);
        return fixture;
    }

    void AddFixtures() {
        BeginRow(6);
        AddMotion(MotionType::Travel).xRange.Set(0, false);
        AddMotion(MotionType::Rotation);
        AddMotion(MotionType::Rotation).rotationRange.Set(240, false);
        AddMotion(MotionType::Construct).construct.Set({{}, U"Tracker/1", U"Tracker 1"}, false);
        for (const EffectKind kind : {EffectKind::Gas, EffectKind::Fire, EffectKind::Water}) {
            auto& jet = builder_.AddObject<EffectFixture>(kind);
            jet.verticalHeight.Set(1.8f, false);
            Place(jet);
            if (kind == EffectKind::Water)
                jet.SetTransformation(Matrix4f::CreateRotation({0, 0, 1}, 0.3f) * jet.GetTransformation(),
                                      false);
        }
    }

    void AddSnappers() {
        BeginRow(3.5f);
        for (const float angle : {0.0f, 0.0f, 0.0f, 360.0f, 240.0f}) {
            auto& snapper = builder_.AddObject<Snapper>();
            const uint32_t type = std::min(count_++, static_cast<uint32_t>(SnapperType::Ring));
            snapper.snapperType = static_cast<SnapperType>(type);
            snapper.angle.Set(angle, false);
            snapper.firstHandle->SetTransformation(Matrix4f::CreateTranslation(next_), false);
            snapper.secondHandle->SetTransformation(Matrix4f::CreateTranslation(next_ + Vector3f{2, 0.5f, 0}),
                                                    false);
            Place(snapper, -0.5f);
        }
        AddMeasure(MeasureType::Angle, {{1.5f, 0, 0}, {1, 1, 0}});
        AddMeasure(MeasureType::Cable, {{0, 0, 0}, {0, 1, 0}, {1.5f, 1, 0}});
    }

    /// Points count from the next place of the row.
    Measure& AddMeasure(MeasureType type, std::initializer_list<Vector3f> points) {
        Measure& measure = builder_.AddMeasure(type, points);
        for (MeasureHandle* const handle : measure.handles)
            handle->SetTransformation(handle->GetTransformation() * Matrix4f::CreateTranslation(next_),
                                      false);
        Place(measure);
        return measure;
    }

    void AddMeasures() {
        BeginRow(1.5f);
        for (const bool isCumulative : {false, true})
            AddMeasure(MeasureType::Distance, {{0, 0, 0}, {1.5f, 0, 0}, {3, 0.5f, 0}})
                .cumulative.Set(isCumulative, false);
        for (const auto alignment : {Object::Alignments::Left, Object::Alignments::Centre})
            AddMeasure(MeasureType::Scale, {{0, 0, 0}, {3.2f, 0, 0}}).alignment.Set(alignment, false);
        AddMeasure(MeasureType::Scale, {{0, -0.5f, 0}, {0, 1.2f, 0}}).segmentLength.Set(0.5f, false);
        next_.x -= ColumnWidth / 2;
        AddMeasure(MeasureType::Scale, {{0, -0.5f, 0}, {1.2f, 0.7f, 0}}).segmentLength.Set(0.5f, false);
        next_ = {3.5f * ColumnWidth - 2, 2.3f, 0};
        for (const auto style :
             {Object::LineStyles::Solid, Object::LineStyles::ShortDashes, Object::LineStyles::MediumDashes,
              Object::LineStyles::LongDashes, Object::LineStyles::MixedDashes}) {
            AddMeasure(MeasureType::Line, {{0, 0, 0}, {3, 0, 0}}).lineStyle.Set(style, false);
            next_ = {next_.x - ColumnWidth, next_.y - 0.3f, 0};
        }
    }

    Builder builder_;
    Layer* layer_ = nullptr;
    Vector3f next_;
    uint32_t count_ = 0;
};

/// What moves by itself needs one. It outlives the project.
class Clock {
public:
    Clock() { GetServices().realTimeManager = &manager_; }
    ~Clock() { GetServices().realTimeManager = nullptr; }

    void RunSecond() {
        time_ += 1000;
        manager_.RunFrame();
    }

private:
    uint32_t time_ = 1;
    Model::RealTime::RealTimeManager manager_{[this] { return time_; }};
};

void DrawIcons(const DrawnPage& page) {
    using namespace UI::Gx;
    Clock clock;
    const std::unique_ptr<Project> project = Collection().Finish();
    clock.RunSecond(); // The shutter closes.
    const DefaultConfiguration configuration;
    ViewportRenderer viewport(*project, page.resources);
    for (uint32_t column = 0; column < 3; ++column) {
        const auto mark = [column](Object& object) {
            object.highlighted.Set(column == 1, false);
            object.selected.Set(column == 2, false);
        };
        project->objects.ForEach(mark);
        mark(*project->views.At(0)->camera.Get());
        clock.RunSecond(); // Views take over what has changed.
        for (const RenderStyle style : {RenderStyle::Wireframe, RenderStyle::Plot}) {
            ViewState view(configuration, {0, 0, Width, Height});
            view.style = style;
            view.widgets = true;
            view.fixtureInformation = style == RenderStyle::Wireframe;
            view.plotStyle = project->plotStyles.At(0);
            if (style == RenderStyle::Plot)
                view.direction = ViewDirection::Front;
            const Ref<TextureHandle> picture = page.resources.GetRenderer().CreateTexture(
                {.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                 .format = TextureFormat::Bgra8Srgb,
                 .width = Width,
                 .height = Height},
                {});
            viewport.Render(picture, view,
                            {.eye = {0.5f, 6.5f, 22}, .target = {0.5f, 6.5f, 0}, .fieldOfView = 40});
            page.commands.Add(CopyTextureRegionCommand{picture,
                                                       page.target,
                                                       {0, 0, Width, Height},
                                                       column * Width,
                                                       static_cast<uint32_t>(style) * Height});
        }
    }
}

const AddPage icons{{.name = "icons", .size = {3 * Width, 2 * Height}, .draw = DrawIcons}};

} // namespace
} // namespace Gallery
