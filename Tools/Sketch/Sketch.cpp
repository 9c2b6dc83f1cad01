// Paints a project as one of its saved views sees it, for those who build its objects.
//
//   Sketch PROJECT FILE.png [VIEW]     the number of the view; the first one, unless said otherwise
//   Sketch PROJECT FILE.obj            the triangles, for measuring
//
// Faces that look away from the eye are left out, so a wrong one is a hole. Objects without geometry of their
// own are shown by their extent.

#include "Assets/Pack.h"
#include "Core/Imaging/Image.h"
#include "Core/Resource.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <vector>

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;

namespace {

struct Line {
    Vector3f start;
    Vector3f end;
};

/// What the objects of a project emit, where it stands in the venue.
class Venue : public GeometrySink {
public:
    struct Face {
        Triangle triangle;
        uint32_t color = 0; ///< 0 means by its slope.
    };

    void AddObject(const Object& object) {
        const size_t before = faces.size() + lines.size();
        // The callbacks below place what they get with this, so it must be set before the object
        // emits.
        place_ = object.GetTransformation();
        object.EmitGeometry(*this);
        const bool hasOwnGeometry = faces.size() + lines.size() > before;
        const Object::Kind kind = object.GetKind();
        // The bounds are drawn as they are, without place_. Groups and annotations that emit
        // nothing stay invisible.
        if (!hasOwnGeometry && kind != Object::Kind::Group && kind != Object::Kind::Annotation)
            AddExtent(object.GetBounds({}));
    }

    void AddLine(const Vector3f& start, const Vector3f& end) override {
        lines.push_back({place_.TransformPoint(start), place_.TransformPoint(end)});
    }
    // Bit i of edges marks the side from corner i to the next one as visible: 5 (binary 101)
    // outlines the sides 0-1 and 2-0.
    void AddTriangle(const Triangle& triangle, uint8_t edges) override {
        // The reference leads into faces and lasts until the next face is added.
        const Triangle& placed = AddFace(triangle.positions[0], triangle.positions[1], triangle.positions[2]);
        for (int i = 0; i < 3; ++i) {
            if (edges >> i & 1)
                outlines.push_back({placed.positions[i], placed.positions[(i + 1) % 3]});
        }
    }
    /// As a mosaic of its pixels.
    void AddImage(float width, float height, const Core::Types::Ref<Core::Imaging::Image>& image,
                  const String&) override {
        const uint32_t columns = image->GetWidth();
        const float x = width / static_cast<float>(columns);
        const float z = height / static_cast<float>(image->GetHeight());
        // The image lies flat at y = 0, its first row farthest towards -z, and two triangles
        // facing up make each pixel. With 2 x 2 pixels on 4 x 2 units, pixel 3 covers x from 2 to
        // 4 and z from -1 to 0.
        for (uint32_t i = 0; i < image->GetPixels().size(); ++i) {
            const float left = x * static_cast<float>(i % columns);
            const float far = z * static_cast<float>(i / columns) - height;
            const uint32_t color = image->GetPixels()[i];
            AddFace({left, 0, far + z}, {left + x, 0, far + z}, {left + x, 0, far}, color);
            AddFace({left + x, 0, far}, {left, 0, far}, {left, 0, far + z}, color);
        }
    }

    std::vector<Face> faces;
    std::vector<Line> lines;
    std::vector<Line> outlines; ///< Of triangles.

private:
    const Triangle& AddFace(const Vector3f& a, const Vector3f& b, const Vector3f& c, uint32_t color = 0) {
        Triangle placed{{place_.TransformPoint(a), place_.TransformPoint(b), place_.TransformPoint(c)}, {}};
        // Computed after placing, so that a turned object is shaded as it stands in the venue.
        placed.SetFaceNormal();
        return faces.emplace_back(Face{placed, color}).triangle;
    }
    void AddExtent(const Extent& extent) {
        if (!extent.valid)
            return;
        // Each bit of the number picks the minimum or the maximum on one axis: 5 is maximum x,
        // minimum y, maximum z.
        const auto getCorner = [&extent](int bits) {
            return Vector3f{bits & 1 ? extent.maximum.x : extent.minimum.x,
                            bits & 2 ? extent.maximum.y : extent.minimum.y,
                            bits & 4 ? extent.maximum.z : extent.minimum.z};
        };
        for (int corner = 0; corner < 8; ++corner) {
            for (const int axis : {1, 2, 4}) {
                // Going only from a clear bit to a set one draws each of the twelve edges once.
                if (!(corner & axis))
                    lines.push_back({getCorner(corner), getCorner(corner | axis)});
            }
        }
    }

    // Of the object that is being added.
    Matrix4f place_;
};

// A small renderer with a depth buffer. The constructor takes over the view, the Paint methods
// bring venue coordinates into the space of the eye and then to pixels, and Save shrinks the
// result. Larger depths are nearer in both kinds of projection, and at equal depth what was
// painted first stays.
class Painter {
public:
    /// The picture is painted larger than it is saved, so that its lines are thin and smooth.
    static constexpr int Samples = 3;
    static constexpr int Width = 1600 * Samples;
    static constexpr int Height = 900 * Samples;

    // Depths begin at the farthest value: perspective ones are 1 / distance and so above 0,
    // parallel ones are plain z and may be negative.
    explicit Painter(const SimulatorView& view)
        : isPerspective_(view.IsPerspective()), toView_(view.camera->GetTransformation()),
          depths_(Width * Height, isPerspective_ ? 0 : -1e9f), pixels_(Width * Height, 0xFF30343C) {
        // From here on it leads from the venue to the eye, which is at the origin and looks along
        // -z.
        toView_.Invert();
        // The factor is pi / 360: it halves the angle and turns degrees into radians. For 60
        // degrees the tangent is 0.577 and the scale about 2338 pixels per unit at distance 1. A
        // parallel view divides by the focal distance, which gives it the scale that perspective
        // has there.
        const float tangent = std::tan(view.camera->verticalFieldOfView.Get() * 0.008726647f);
        scale_ = Height / 2 / tangent / (isPerspective_ ? 1 : view.camera->focalDistance);
    }

    void Paint(const Venue::Face& face) {
        const Triangle& triangle = face.triangle;
        Vector3f corners[3];
        for (int i = 0; i < 3; ++i)
            corners[i] = toView_.TransformPoint(triangle.positions[i]);
        const Vector3f normal = (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
        // In perspective the direction to the face counts, in parallel views only -z. Triangles
        // without area have a zero normal and are dropped as well.
        if (isPerspective_ ? normal.Dot(corners[0]) >= 0 : normal.z <= 0)
            return;
        const Vector3f& slope = triangle.normals[0];
        // The normal is that of the venue, so shades don't change with the view. A face looking up
        // gets 210, one looking down 90; a unit normal keeps the sum between about 80 and 220,
        // within a byte.
        const auto grey = static_cast<uint32_t>(150 + 60 * slope.y + 35 * slope.x + 10 * slope.z);
        const uint32_t color = face.color ? face.color : 0xFF000000 | grey << 16 | grey << 8 | grey;

        // One corner in front leaves a triangle, two leave four corners, none leaves nothing.
        std::vector<Vector3f> outline; // What is in front of the eye.
        for (int i = 0; i < 3; ++i) {
            const Vector3f& corner = corners[i];
            const Vector3f& next = corners[(i + 1) % 3];
            if (IsInFront(corner))
                outline.push_back(corner);
            if (IsInFront(corner) != IsInFront(next))
                outline.push_back(GetCrossing(corner, next));
        }
        // Cut by one plane, the outline is still convex, so a fan from its first corner fills it.
        for (size_t i = 2; i < outline.size(); ++i)
            Fill(Project(outline[0]), Project(outline[i - 1]), Project(outline[i]), color);
    }

    void Paint(const Line& line, uint32_t color) {
        Vector3f start = toView_.TransformPoint(line.start);
        Vector3f end = toView_.TransformPoint(line.end);
        if (!IsInFront(start) && !IsInFront(end))
            return;
        // At most one end is behind here, and it moves to the plane. Projecting it unmoved would
        // divide by zero or mirror it.
        if (!IsInFront(start))
            start = GetCrossing(start, end);
        else if (!IsInFront(end))
            end = GetCrossing(start, end);
        start = Project(start);
        const Vector3f way = Project(end) - start;
        // At least one step for each pixel along the longer axis, so there are no gaps: a way of
        // 7.4 by 2 takes 8 steps. The limit bounds the work for ends far outside the picture, and
        // adding 1 avoids a division by zero.
        const int steps = static_cast<int>(std::min(std::max(std::abs(way.x), std::abs(way.y)), 1e5f)) + 1;
        for (int i = 0; i <= steps; ++i) {
            const Vector3f point = start + way * (static_cast<float>(i) / static_cast<float>(steps));
            // A little nearer than the faces that it belongs to.
            Set(point.x, point.y, isPerspective_ ? point.z * 1.003f : point.z + 0.01f, color);
        }
    }

    bool Save(const char* path) const {
        const auto image =
            Core::Imaging::Image::Create({}, Width / Samples, Height / Samples, Core::Imaging::Alpha::Opaque,
                                         Core::Imaging::PixelFormat::Bgra8);
        for (int i = 0; i < Width / Samples * Height / Samples; ++i) {
            // The upper left sample of the block for pixel i. Pixel 1601 is column 1 of row 1, so
            // its block begins at 1 * 3 * 4800 + 3 = 14403.
            const int first = i / (Width / Samples) * Samples * Width + i % (Width / Samples) * Samples;
            uint32_t sums[3] = {};
            for (int sample = 0; sample < Samples * Samples; ++sample) {
                const uint32_t color = pixels_[first + sample / Samples * Width + sample % Samples];
                for (int channel = 0; channel < 3; ++channel)
                    sums[channel] += color >> 8 * channel & 0xFF;
            }
            for (uint32_t& sum : sums)
                sum /= Samples * Samples;
            image->GetPixels()[i] = 0xFF000000 | sums[2] << 16 | sums[1] << 8 | sums[0];
        }
        return image->SaveToFile(String::FromUtf8(path));
    }

private:
    // The eye looks along -z, so points in front have a z at or below this. It keeps the divisions
    // in Project away from zero.
    static constexpr float Nearest = -0.05f;

    bool IsInFront(const Vector3f& point) const { return !isPerspective_ || point.z <= Nearest; }
    static Vector3f GetCrossing(const Vector3f& a, const Vector3f& b) {
        // The ends must lie on different sides of the plane, else the divisor may be zero. From z
        // = -1.05 to 0.95 the weight is 1 / 2.
        return a + (b - a) * ((Nearest - a.z) / (b.z - a.z));
    }
    /// To pixels, and a depth that is linear on the picture and grows towards the eye.
    Vector3f Project(const Vector3f& point) const {
        const float size = isPerspective_ ? scale_ / -point.z : scale_;
        // Rows count downwards, hence the minus for y. With a scale of 2338, the point (1, 1, -10)
        // lands at about x = 2634, y = 1116, with depth 0.1.
        return {Width / 2 + point.x * size, Height / 2 - point.y * size,
                isPerspective_ ? -1 / point.z : point.z};
    }

    void Fill(const Vector3f& a, const Vector3f& b, const Vector3f& c, uint32_t color) {
        const auto getArea = [](const Vector3f& p, const Vector3f& q, float x, float y) {
            return (q.x - p.x) * (y - p.y) - (q.y - p.y) * (x - p.x);
        };
        // Twice the area, with a sign for the winding. Dividing by it below makes the parts
        // positive inside for either winding.
        const float area = getArea(a, b, c.x, c.y);
        if (area == 0)
            return;
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        // Clamped before the conversion, as a float beyond the range of int must not be converted.
        // The column Width itself can still come up, and Set rejects it.
        const int lastX = static_cast<int>(std::clamp<float>(right, 0, Width));
        const int lastY = static_cast<int>(std::clamp<float>(bottom, 0, Height));
        for (int row = static_cast<int>(std::clamp<float>(top, 0, Height)); row <= lastY; ++row) {
            for (int column = static_cast<int>(std::clamp<float>(left, 0, Width)); column <= lastX;
                 ++column) {
                const float x = static_cast<float>(column) + 0.5f;
                const float y = static_cast<float>(row) + 0.5f;
                // The share of corner a: 1 at a and 0 on the opposite side. The three shares add
                // up to 1 and also blend the depths.
                const float partA = getArea(b, c, x, y) / area;
                const float partB = getArea(c, a, x, y) / area;
                const float partC = 1 - partA - partB;
                // Zero counts as inside, so a pixel centre on a side that two triangles share
                // isn't left out by both.
                if (partA >= 0 && partB >= 0 && partC >= 0)
                    Set(x, y, partA * a.z + partB * b.z + partC * c.z, color);
            }
        }
    }
    void Set(float x, float y, float depth, uint32_t color) {
        // Written as a negation so that NaN, which fails every comparison, is rejected too.
        if (!(x >= 0 && x < Width && y >= 0 && y < Height))
            return;
        const int index = static_cast<int>(y) * Width + static_cast<int>(x);
        if (depth <= depths_[index])
            return;
        depths_[index] = depth;
        pixels_[index] = color;
    }

    // Must be declared before depths_, whose first value depends on it.
    const bool isPerspective_;
    Matrix4f toView_;
    float scale_ = 0;
    std::vector<float> depths_;
    std::vector<uint32_t> pixels_;
};

bool SaveTriangles(const Venue& venue, const char* path) {
    std::FILE* const file = std::fopen(path, "w");
    if (!file)
        return false;
    for (const Venue::Face& face : venue.faces) {
        // Nine digits are enough to get the same float back.
        for (const auto& [x, y, z] : face.triangle.positions)
            std::fprintf(file, "v %.9g %.9g %.9g\n", x, y, z);
        // Negative indices count back from the latest vertex, so no running number is needed.
        std::fputs("f -3 -2 -1\n", file);
    }
    // Buffered text may be written only now, so a full disk can show up here.
    return std::fclose(file) == 0;
}

int Fail(const char* message) {
    std::fprintf(stderr, "Sketch: %s\n", message);
    return 1;
}

} // namespace

int main(int count, char** arguments) {
    if (count < 3)
        return Fail("say a project, a file to write, and perhaps the number of a view");
    // Some objects need them for their shape.
    const auto resources = Core::Resource::Initialize(Assets::Pack()) ? ModelResources::Create() : nullptr;
    if (!resources)
        return Fail("the program's own models can't be read");
    // Has to happen before the objects emit their geometry.
    GetServices().modelResources = resources.get();

    ProjectError error;
    const std::unique_ptr<Project> project = ProjectFile::Load(String::FromUtf8(arguments[1]), error);
    if (!project)
        return Fail("the project can't be opened");
    // Text that isn't a number gives 0, which the next check refuses.
    const int number = count > 3 ? std::atoi(arguments[3]) : 1;
    // Triangles for an .obj need a view too, because its layers decide which objects are included.
    if (number < 1 || static_cast<uint32_t>(number) > project->views.GetCount())
        return Fail("there is no such view");
    const SimulatorView& view = *project->views.At(static_cast<uint32_t>(number) - 1);

    Venue venue;
    Selection::ObjectVisitor([&](Object& object) {
        const bool isOfView =
            object.GetKind() == Object::Kind::Camera && static_cast<const Camera&>(object).isOfView;
        // A view without a layer set shows every layer.
        if (!isOfView && !object.IsHidden() &&
            (!view.layerSet.Get() || object.IsInFilterSet(*view.layerSet.Get())))
            venue.AddObject(object);
    }).VisitProject(*project);
    if (std::string_view(arguments[2]).ends_with("obj"))
        return SaveTriangles(venue, arguments[2]) ? 0 : Fail("the file can't be written");

    Painter painter(view);
    for (const Venue::Face& face : venue.faces)
        painter.Paint(face);
    // Outlines come before the other lines, so where both have the same depth the dark outline
    // stays.
    for (const Line& line : venue.outlines)
        painter.Paint(line, 0xFF202020);
    for (const Line& line : venue.lines)
        painter.Paint(line, 0xFF70A0E0);
    return painter.Save(arguments[2]) ? 0 : Fail("the file can't be written");
}
