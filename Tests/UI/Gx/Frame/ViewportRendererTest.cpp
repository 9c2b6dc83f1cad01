/*
 * Compares what the viewport draws and picks with geometry worked out on the processor.
 * TriangleCollector takes the triangles from the model, GetRay leads a ray through a pixel, and
 * FindFirst tells which object that ray should meet; CompareWithRays holds this against the picks
 * for random pixels. Other tests look at drawn pixels, at rectangles dragged both ways, and at odd
 * view sizes and places. Tests call Open first, because it makes the project and the viewport that
 * the other helpers use.
 */
#include "UI/Gx/Frame/ViewportRenderer.h"

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/BlackBox.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/ProductFixture.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <random>
#include <set>

using namespace UI::Gx;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector2i;
using Core::Types::Composite::Vector3f;
using Model::Base::Object;
using Model::Base::Project;
using Model::Base::Static;
using Model::Base::ViewDirection;

namespace {

using Triangles = std::map<const Object*, std::vector<Triangle>>;

/// The triangles of all objects, as the model knows them.
class TriangleCollector : public Model::Base::ProjectVisitor, private Model::Base::GeometrySink {
public:
    // The whole work happens here, so the triangles are complete once the object is made. The
    // callbacks reach this class's overrides even from its constructor, as no class is derived
    // from it in these tests.
    explicit TriangleCollector(Project& project) {
        scope = Scope::Nothing;
        project.Accept(*this, true);
    }

    void VisitObject(Object& object) override {
        // Has to be set before the geometry is emitted, because AddTriangle, which is called back
        // from there, gets no object.
        object_ = &object;
        object.EmitGeometry(*this);
    }

    Triangles triangles;

private:
    void AddLine(const Vector3f&, const Vector3f&) override {}
    void AddTriangle(const Triangle& triangle, uint8_t) override {
        // Triangles come in the object's own space and are moved into the world here. The entry in
        // the map arises with the first triangle, so an object that emits only lines is missing
        // from it.
        Triangle& added = triangles[object_].emplace_back(triangle);
        for (Vector3f& corner : added.positions)
            corner = object_->GetTransformation().TransformPoint(corner);
    }

    const Object* object_ = nullptr;
};

struct Ray {
    Vector3f origin;
    Vector3f direction;
};

struct Hit {
    const Object* object = nullptr;
    float distance = INFINITY; ///< in lengths of the ray's direction
};

// Tests the ray against all triangles and keeps the nearest hit, or returns no object if there is
// none. For the triangle (0, 0, 0), (1, 0, 0), (0, 1, 0) and a ray from (0.25, 0.25, 5) along (0,
// 0, -1), the determinant is 1, u and v are 0.25 and the distance is 5.
Hit FindFirst(const Triangles& triangles, const Ray& ray) {
    Hit hit;
    for (const auto& [object, list] : triangles) {
        const bool isRoom = dynamic_cast<const Model::Wizards::BlackBox*>(object); // seen from inside
        for (const Triangle& triangle : list) {
            const Vector3f a = triangle.positions[1] - triangle.positions[0];
            const Vector3f b = triangle.positions[2] - triangle.positions[0];
            const Vector3f p = ray.direction.Cross(b);
            const float determinant = a.Dot(p);
            // A determinant of 0 means that the ray runs parallel to the triangle, and dividing by
            // it must be avoided. A negative one means that the ray meets the back. This rules out
            // triangles of the room only, so that a wall between the eye and the inside doesn't
            // hide what is within; other objects count from both sides.
            if (determinant == 0 || (determinant < 0 && isRoom))
                continue;
            const Vector3f way = ray.origin - triangle.positions[0];
            const Vector3f q = way.Cross(a);
            const float u = way.Dot(p) / determinant;
            const float v = ray.direction.Dot(q) / determinant;
            const float distance = b.Dot(q) / determinant;
            // Here u and v are the shares of the second and third corner, so the point is in the
            // triangle if neither is negative and they add up to 1 at most. Hits behind the origin
            // don't count.
            if (u >= 0 && v >= 0 && u + v <= 1 && distance > 0 && distance < hit.distance)
                hit = {object, distance};
        }
    }
    return hit;
}

class GxViews : public ProductFixture {
protected:
    // The viewport is made from the project, so the project has to be in its place first.
    void Open(std::unique_ptr<Project> opened) {
        project = std::move(opened);
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
    }

    Static& AddBox(const Vector3f& centre, const Vector3f& size, float turn = 0) {
        // Turns the box about its own centre before moving it. The other order would swing it
        // around the origin of the world.
        const Matrix4f place =
            Matrix4f::CreateRotation({0.6f, 0.8f, 0}, turn) * Matrix4f::CreateTranslation(centre);
        return static_cast<Static&>(
            *project->objects.AppendWithoutUndo(Builder::MakeBox(*project, size, place)));
    }

    std::vector<uint32_t> Draw(ViewState& view) {
        const auto target = MakeTarget(TextureFormat::Bgra8Srgb, static_cast<uint32_t>(view.pixels.width),
                                       static_cast<uint32_t>(view.pixels.height));
        viewport->Render(target, view, camera);
        return Read<uint32_t>(target);
    }

    // Gives the ray from the eye through the centre of a pixel, in world space and with a
    // direction of length 1, so distances along it are lengths in the world. It reads the matrix
    // and the corner rays of the view, which must be set up for the camera before.
    static Ray GetRay(const ViewState& view, int32_t x, int32_t y) {
        const auto mix = [](float a, float b, float part) { return a + (b - a) * part; };
        const float u = (static_cast<float>(x) + 0.5f) / static_cast<float>(view.pixels.width);
        const float v = (static_cast<float>(y) + 0.5f) / static_cast<float>(view.pixels.height);
        const Vector3f& first = view.cornerRays[0];
        const Vector3f& last = view.cornerRays[3];
        // The corner rays are in the space of the view, where the eye is the origin, hence the
        // inverse matrix below.
        Matrix4f toWorld = view.view;
        toWorld.Invert();
        return {toWorld.TransformPoint({}),
                toWorld.TransformDirection({mix(first.x, last.x, u), mix(first.y, last.y, v), first.z})
                    .GetNormalized()};
    }

    /// Random places of the view, with what a ray meets there. Returns how many points of objects were right.
    int CompareWithRays(ViewState& view, int count) {
        const Triangles triangles = TriangleCollector(*project).triangles;
        // The fixed seed repeats the same places in each run, so that a failure can be looked
        // into.
        std::mt19937 random(1);
        int hits = 0;
        for (int i = 0; i < count; ++i) {
            const Vector2i pixel{static_cast<int32_t>(random() % static_cast<uint32_t>(view.pixels.width)),
                                 static_cast<int32_t>(random() % static_cast<uint32_t>(view.pixels.height))};
            // Picking comes before GetRay, which reads the matrix and corner rays of the same
            // view; this method doesn't set them up itself.
            const auto found = viewport->PickObjectIds(view, camera, pixel).items;
            const Object* const picked = found.empty() ? nullptr : found[0].object;
            const Ray ray = GetRay(view, pixel.x, pixel.y);
            const Hit expected = FindFirst(triangles, ray);
            // Two pixels away counts, too, and outlines reach a pixel further than faces.
            bool isRight = picked == expected.object;
            // Goes through the 7 x 7 pixels around the place, from -3 to 3 in both directions, and
            // stops at the first one whose ray agrees with the pick. n = 0 is the upper left one,
            // and n = 24 is the place itself.
            for (int n = 0; n < 49 && !isRight; ++n)
                isRight =
                    FindFirst(triangles, GetRay(view, pixel.x + n % 7 - 3, pixel.y + n / 7 - 3)).object ==
                    picked;
            EXPECT_TRUE(isRight) << pixel.x << ", " << pixel.y;

            const std::optional<Vector3f> place = viewport->PickWorldPosition(view, camera, pixel);
            // The position is compared only where ray and pick agree on an object. Near an edge
            // the pick may rightly be a neighbour, whose depth has nothing to do with this ray.
            if (!expected.object || !place || picked != expected.object)
                continue;
            ++hits;
            // Allows 0.001 up to a distance of 10 and grows in proportion beyond that, to 0.003 at
            // 30.
            const float tolerance = 0.001f * std::max(expected.distance / 10, 1.0f);
            EXPECT_LT((*place - ray.origin - ray.direction * expected.distance).GetLength(), tolerance)
                << pixel.x << ", " << pixel.y;
        }
        return hits;
    }

    const DefaultConfiguration configuration;
    std::unique_ptr<Project> project;
    // Declared after the project, so it is destroyed while the project still exists.
    std::unique_ptr<ViewportRenderer> viewport;
    CameraViewParameters camera{.eye = {0, 2, 14}, .target = {0, 2.5f, 0}};
};

} // namespace

// The corner (3, 1, -2) of the box is its lower right one in all four views.
TEST_F(GxViews, StandWhereTheWorldIs) {
    Open(Project::Create());
    AddBox({2.75f, 1.25f, -2.25f}, {0.5f, 0.5f, 0.5f});
    project->CreateDefaultViews();
    project->views.AppendWithoutUndo(
        Model::Base::SimulatorView::Create(project.get(), 4, {0, 2, 14}, {0, 2.5f, 0}));
    // In the last view, the corner is 3 to the right of the eye and 15.95 deep. With 1207 pixels
    // for a slope of 1 this gives 800 + 1207 * 3 / 15.95 = 1027.
    const std::pair<float, float> corners[] = {
        {981.1f, 379.3f}, {981.1f, 439.6f}, {679.3f, 439.6f}, {1027.0f, 618.8f}};
    for (uint32_t i = 0; i < std::size(corners); ++i) {
        ViewState view(configuration, {0, 0, 1600, 1000});
        GetViewSettings(*project->views.At(i), view);
        view.direction = static_cast<ViewDirection>(i);
        // Lines of the grid could be bright enough to be taken for the box.
        view.grid = false;
        camera = GetCameraViewParameters(*view.camera);
        const std::vector<uint32_t> picture = Draw(view);
        int right = 0, bottom = 0;
        for (int pixel = 0; pixel < 1600 * 1000; ++pixel) {
            // Looks at the blue channel only, which is the lowest byte.
            if ((picture[pixel] & 0xFF) > 0xBC) { // The outline covers at least half of it.
                right = std::max(right, pixel % 1600);
                bottom = std::max(bottom, pixel / 1600);
            }
        }
        // The outermost bright column and row are found separately, and half a pixel leads from
        // the index to the pixel's centre.
        EXPECT_NEAR(static_cast<float>(right) + 0.5f, corners[i].first, 1) << i;
        EXPECT_NEAR(static_cast<float>(bottom) + 0.5f, corners[i].second, 1) << i;
    }
}

TEST_F(GxViews, CoverWhatTheCameraDoesNotTake) {
    Open(Project::Create());
    const struct {
        int32_t width, height;
        float aspect;
        // The covered pixels at each of the two sides, and at the top and bottom. An aspect of 2.1
        // leaves 160 / 2.1 = 76.2 of 90 rows, so (90 - 76.2) / 2 = 6.9 remain on either end, of
        // which 6 are covered entirely. An aspect of 4 / 3 leaves 120 of 160 columns, which makes
        // 20 on each side.
        int atSides, atTop;
    } cases[] = {
        {160, 90, 2.1f, 0, 6}, {120, 90, 2.1f, 0, 16}, {160, 90, 4 / 3.0f, 20, 0}, {160, 80, 2, 0, 0}};
    camera.hasAspect = true;
    camera.frameColor = 0xFF000000;
    for (const auto& [width, height, aspect, atSides, atTop] : cases) {
        camera.aspect = aspect;
        ViewState view(configuration, {0, 0, width, height});
        view.style = RenderStyle::Plot;
        const std::vector<uint32_t> picture = Draw(view);
        for (int i = 0; i < width * height; ++i) {
            const int x = i % width;
            const int y = i / width;
            const bool isCovered =
                std::min(x, width - 1 - x) < atSides || std::min(y, height - 1 - y) < atTop;
            // The mask drops alpha, so only the colours are compared: the black frame and the
            // white ground of the empty plot.
            ASSERT_EQ(picture[i] & 0xFFFFFF, isCovered ? 0u : 0xFFFFFFu) << aspect << ": " << x << ", " << y;
        }
    }
}

TEST_F(GxViews, PickWhatIsSeen) {
    Open(Project::Create());
    std::mt19937 random(1);
    const auto choose = [&random](float a, float b) {
        return std::uniform_real_distribution<float>(a, b)(random);
    };
    for (int i = 0; i < 60; ++i)
        AddBox({choose(-5, 5), choose(0, 4), choose(-4, 4)},
               {choose(0.1f, 1), choose(0.1f, 1), choose(0.1f, 1)}, choose(0, 3));
    ViewState view(configuration, {0, 0, 640, 400});
    // A minimum of hits, since places where ray and pick both find nothing agree as well.
    EXPECT_GT(CompareWithRays(view, 300), 30);
}

TEST_F(GxViews, PickWhatTheDemoShows) {
    Open(DemoProjects::CreateDemo());
    ViewState view(configuration, {0, 0, 960, 600});
    GetViewSettings(*project->views.At(0), view);
    camera = GetCameraViewParameters(*view.camera);
    view.pickLocked = true;                           // The room, too.
    const char* const wanted = std::getenv("ROUNDS"); // For long runs by hand.
    // Takes 100 places unless the variable says otherwise. It has to be a positive number: atoi
    // makes 0 of other text, and the check below then fails, as 0 hits aren't more than 0.
    const int rounds = wanted ? std::atoi(wanted) : 100;
    EXPECT_GT(CompareWithRays(view, rounds), rounds / 2);
}

TEST_F(GxViews, PickRectanglesBothWays) {
    Open(Project::Create());
    std::mt19937 random(2);
    const auto choose = [&random](float a, float b) {
        return std::uniform_real_distribution<float>(a, b)(random);
    };
    for (int i = 0; i < 50; ++i)
        AddBox({choose(-5, 5), choose(0, 5), choose(-4, 4)},
               {choose(0.1f, 2), choose(0.1f, 1), choose(0.1f, 1)}, choose(0, 3));
    ViewState view(configuration, {0, 0, 320, 200});
    // Needed here because the projection below reads the matrices before anything is picked.
    view.SetUpView(camera);

    // Which pixels each object would cover if it were alone.
    std::map<const Object*, std::vector<Vector2i>> covered;
    for (const auto& [object, triangles] : TriangleCollector(*project).triangles) {
        std::set<std::pair<int32_t, int32_t>> pixels;
        for (const Triangle& triangle : triangles) {
            Vector3f corners[3];
            // Each corner must be projectable, as the result is used unchecked. The boxes stay
            // near the origin, well in front of the eye at z = 14.
            for (int i = 0; i < 3; ++i)
                corners[i] = *view.WorldToScreen(view.view * view.projection, triangle.positions[i]);
            // The sign tells on which side of the line from a to b the point lies.
            const auto getSide = [](const Vector3f& a, const Vector3f& b, float x, float y) {
                return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
            };
            const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x});
            const auto [top, bottom] = std::minmax({corners[0].y, corners[1].y, corners[2].y});
            for (int32_t y = static_cast<int32_t>(top); y <= static_cast<int32_t>(bottom); ++y) {
                for (int32_t x = static_cast<int32_t>(left); x <= static_cast<int32_t>(right); ++x) {
                    const float u = static_cast<float>(x) + 0.5f, v = static_cast<float>(y) + 0.5f;
                    const float a = getSide(corners[0], corners[1], u, v),
                                b = getSide(corners[1], corners[2], u, v),
                                c = getSide(corners[2], corners[0], u, v);
                    // Both signs are accepted, because front and back faces run round in opposite
                    // directions on the screen. The set above drops pixels that several triangles
                    // share.
                    if ((a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0))
                        pixels.emplace(x, y);
                }
            }
        }
        // An object that covers no pixel centre gets no entry, so the checks below leave it out.
        for (const auto& [x, y] : pixels)
            covered[object].push_back({x, y});
    }

    // Outlines may reach a pixel further than faces.
    int objects[2] = {};
    for (int i = 0; i < 100; ++i) {
        const Vector2i a{static_cast<int32_t>(random() % 320), static_cast<int32_t>(random() % 200)};
        const Vector2i b{static_cast<int32_t>(random() % 320), static_cast<int32_t>(random() % 200)};
        const auto [left, right] = std::minmax(a.x, b.x);
        const auto [top, bottom] = std::minmax(a.y, b.y);
        // The right and lower borders are exclusive. A margin of 1 widens the rectangle by a pixel
        // on each side, and -1 narrows it.
        const auto isInside = [&](const Vector2i& pixel, int32_t margin) {
            return pixel.x >= left - margin && pixel.x < right + margin && pixel.y >= top - margin &&
                   pixel.y < bottom + margin;
        };
        // Dragging from left to right picks only what is wholly inside, and dragging back picks
        // what the rectangle touches as well.
        const Vector2i upperLeft{left, top}, lowerRight{right, bottom};
        const UI::Support::PickResult wholly =
            viewport->PickObjectIdsInRectangle(view, camera, upperLeft, lowerRight);
        const UI::Support::PickResult touched =
            viewport->PickObjectIdsInRectangle(view, camera, lowerRight, upperLeft);
        objects[0] += static_cast<int>(wholly.items.size());
        objects[1] += static_cast<int>(touched.items.size());
        for (const auto& [object, pixels] : covered) {
            const auto hasAll = [&](int32_t margin) {
                return std::ranges::all_of(pixels, [&](const Vector2i& p) { return isInside(p, margin); });
            };
            const auto hasAny = [&](int32_t margin) {
                return std::ranges::any_of(pixels, [&](const Vector2i& p) { return isInside(p, margin); });
            };
            // Comparing truth values with GE and LE states implications: an object a pixel or more
            // inside must be found, and one that is found must have all its pixels inside. The
            // next pair does the same for touching, where the outline may add a pixel.
            EXPECT_GE(wholly.Find(*object) != nullptr, hasAll(-1)) << i;
            EXPECT_LE(wholly.Find(*object) != nullptr, hasAll(0)) << i;
            EXPECT_GE(touched.Find(*object) != nullptr, hasAny(0)) << i;
            EXPECT_LE(touched.Find(*object) != nullptr, hasAny(1)) << i;
        }
    }
    // Keeps the loop from passing with empty results, and shows that touching finds more than
    // enclosing.
    EXPECT_GT(objects[0], 50);
    EXPECT_GT(objects[1], objects[0]);
}

TEST_F(GxViews, TellOnePixelBeyondTheRectangle) {
    Open(Project::Create());
    const Static& box = AddBox({0.03f, -0.03f, 0}, {2, 2, 2});
    AddBox({0, 0, -5}, {1, 1, 1}); // hidden behind the first
    // At a distance of 10 the view is 2 * 10 * 0.51 = 10.2 high, which 102 pixels share. The
    // factor turns radians into degrees.
    camera = {.eye = {0, 0, 10}, .target = {}, .fieldOfView = 2 * std::atan(0.51f) * 57.29578f};
    ViewState view(configuration, {0, 0, 102, 102}); // 10 pixels a metre: from 41.3 to 61.3
    view.direction = ViewDirection::Front;
    const struct {
        Vector2i from, to;
        size_t count;
    } cases[] = {{{41, 41}, {62, 62}, 2}, {{42, 41}, {62, 62}, 1}, {{41, 41}, {61, 62}, 1},
                 {{62, 41}, {42, 62}, 2}, {{41, 62}, {0, 41}, 0},  {{42, 62}, {0, 41}, 1}};
    for (const auto& [from, to, count] : cases) {
        const UI::Support::PickResult result = viewport->PickObjectIdsInRectangle(view, camera, from, to);
        EXPECT_EQ(result.items.size(), count) << from.x << " to " << to.x;
    }
    // For a single pixel, the object in front comes first.
    EXPECT_EQ(viewport->PickObjectIds(view, camera, {51, 51}).items[0].object, &box);
}

TEST_F(GxViews, AnswerForAnySizeAndPlace) {
    Open(Project::Create());
    // Large enough to fill the view, so the expected answer doesn't depend on the pixel.
    AddBox({0, 0, 0}, {5000, 50, 1});
    for (const auto& [width, height] : {std::pair(600, 3), {3, 600}, {0, 0}, {5, 5}, {64, 48}}) {
        // A view whose shorter side is below 5 pixels picks no objects, but still gives a position
        // in the world unless it is empty.
        const size_t count = std::min(width, height) < 5 ? 0 : 1;
        ViewState view(configuration, {0, 0, width, height});
        // Places far outside, up to the limits of the integers, must give the same answers as
        // those inside. The rectangle from a place to itself must still pick what lies there.
        for (const Vector2i place : {Vector2i{0, 0}, {width, height}, {-100000, 7}, {INT32_MAX, INT32_MIN}}) {
            EXPECT_EQ(viewport->PickObjectIds(view, camera, place).items.size(), count)
                << width << ", " << place.x;
            EXPECT_EQ(viewport->PickObjectIdsInRectangle(view, camera, place, place).items.size(), count)
                << width << ", " << place.x;
            EXPECT_EQ(viewport->PickWorldPosition(view, camera, place).has_value(), width != 0)
                << width << ", " << place.x;
        }
        // An empty view has no target, and rendering has to put up with that.
        viewport->Render(width == 0 ? nullptr : MakeTarget(TextureFormat::Bgra8Srgb, width, height), view,
                         camera);
    }
}
