/*
 * Makes a triangle mesh from a solid inside a box. `Tracer` samples the solid on a grid and finds
 * the raw surface, `Simplify` reduces it, and `Smoother` brings the remaining vertices back onto
 * the solid and evens them out. After that the mesh is mirrored if asked, closed at the bottom,
 * and given its normals. The steps share the vertices and corners of one `Surface` and depend on
 * their order. Vertices on the cuts are recognised by exactly equal coordinates, so each step up
 * to the mirroring has to leave those untouched.
 */
#include "Models/Surface.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <unordered_map>

#include <meshoptimizer.h>

namespace {

/// Walks through a grid of cells, cuts each into six tetrahedra, and puts a triangle or two into those that
/// the surface crosses. Neighbours share their vertices, so nothing stays open but what the box cuts off.
class Tracer {
public:
    // Asks the solid once for each point of the grid. An extent of 10 with cells of 3 gives 4
    // cells and 5 points, so the grid may reach beyond the maximum, but it starts exactly at the
    // minimum. In the list x runs fastest and z slowest, which `Run` and `GetPoint` rely on.
    Tracer(const Solid& solid, const Surface::Options& options, Surface& surface)
        : origin_(options.minimum), size_(options.cellSize), surface_(surface) {
        const Vector extent = options.maximum - options.minimum;
        const float lengths[] = {extent.x, extent.y, extent.z};
        for (int i = 0; i < 3; ++i)
            counts_[i] = static_cast<uint32_t>(std::ceil(lengths[i] / size_)) + 1;
        distances_.reserve(static_cast<size_t>(counts_[0]) * counts_[1] * counts_[2]);
        for (uint32_t z = 0; z < counts_[2]; ++z)
            for (uint32_t y = 0; y < counts_[1]; ++y)
                for (uint32_t x = 0; x < counts_[0]; ++x)
                    distances_.push_back(solid(GetPoint(x, y, z)));
    }

    void Run() {
        // How far apart neighbours along x, y and z are in the list of distances.
        const uint32_t steps[] = {1, counts_[0], counts_[0] * counts_[1]};
        for (uint32_t z = 0; z + 1 < counts_[2]; ++z)
            for (uint32_t y = 0; y + 1 < counts_[1]; ++y)
                for (uint32_t x = 0; x + 1 < counts_[0]; ++x) {
                    const uint32_t first = x + y * steps[1] + z * steps[2];
                    // All six tetrahedra share the diagonal from the first corner to this one. It
                    // runs the same way in each cell, so neighbouring cells also divide their
                    // common side along the same line, and their triangles fit together.
                    const uint32_t last = first + steps[0] + steps[1] + steps[2];
                    // From one corner to the opposite one there are six ways along the edges.
                    for (int a = 0; a < 3; ++a)
                        for (int b = 0; b < 3; ++b)
                            if (a != b)
                                AddTetrahedron({first, first + steps[a], first + steps[a] + steps[b], last});
                }
    }

private:
    Vector GetPoint(uint32_t x, uint32_t y, uint32_t z) const {
        return origin_ + Vector{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)} * size_;
    }
    Vector GetPoint(uint32_t index) const {
        // Takes the index apart again: with 5 points in x and 4 in y, 27 is x 2, y 1, z 1, as 2 +
        // 5 + 20.
        return GetPoint(index % counts_[0], index / counts_[0] % counts_[1], index / counts_[0] / counts_[1]);
    }

    // Sorts the points that are inside to the front, so that their number alone decides the case.
    // With none or all four inside, the surface doesn't pass through. A distance of exactly 0
    // counts as outside.
    void AddTetrahedron(std::array<uint32_t, 4> points) {
        const auto isInside = [this](uint32_t point) { return distances_[point] < 0; };
        const auto inside = std::partition(points.begin(), points.end(), isInside) - points.begin();
        const auto [a, b, c, d] = points;
        if (inside == 1)
            AddTriangle(GetVertex(a, b), GetVertex(a, c), GetVertex(a, d), a, b);
        else if (inside == 3)
            AddTriangle(GetVertex(a, d), GetVertex(b, d), GetVertex(c, d), a, d);
        else if (inside == 2) {
            // With two on each side the cut has four corners, which become two triangles with a
            // common edge from a-c to b-d.
            AddTriangle(GetVertex(a, c), GetVertex(a, d), GetVertex(b, d), a, c);
            AddTriangle(GetVertex(a, c), GetVertex(b, d), GetVertex(b, c), a, c);
        }
    }

    /// Where the surface crosses the line between two points of the grid.
    uint32_t GetVertex(uint32_t inside, uint32_t outside) {
        // The inner point comes first, and which one that is depends only on the distances. So all
        // tetrahedra around a line build the same key and share the vertex.
        const uint64_t key = static_cast<uint64_t>(inside) << 32 | outside;
        const auto [place, isNew] = vertices_.emplace(key, static_cast<uint32_t>(surface_.vertices.size()));
        if (isNew) {
            const Vector start = GetPoint(inside);
            // Not quite at an end, where vertices of other lines lie.
            const float t = distances_[inside] / (distances_[inside] - distances_[outside]);
            // Distances of -1 and 3 put it at a quarter of the way. The divisor can't be 0, since
            // only the first distance is negative. On a line within a wall of the box the
            // coordinate across the wall doesn't change at all, which the exact comparisons in
            // later steps need.
            surface_.vertices.push_back(start + (GetPoint(outside) - start) * std::clamp(t, 0.05f, 0.95f));
        }
        return place->second;
    }

    // The line from the inner to the outer point tells which side is out; if the normal points
    // against it, two corners change places. The three vertices must exist already, as a reference
    // into their list is held here.
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c, uint32_t inside, uint32_t outside) {
        const Vector& corner = surface_.vertices[a];
        const Vector normal = (surface_.vertices[b] - corner).Cross(surface_.vertices[c] - corner);
        if (normal.Dot(GetPoint(outside) - GetPoint(inside)) < 0)
            std::swap(b, c);
        surface_.corners.insert(surface_.corners.end(), {a, b, c});
    }

    const Vector origin_;
    const float size_;
    // Points along each axis, one more than cells.
    uint32_t counts_[3];
    std::vector<float> distances_;
    std::unordered_map<uint64_t, uint32_t> vertices_;
    Surface& surface_;
};

// The simplifier judges by a copy of the places, which `magnify` may change: parts that it
// enlarges seem to matter more and keep more triangles. The vertices themselves keep their true
// places.
void Simplify(Surface& surface, uint32_t triangleCount, const Surface::Options& options) {
    std::vector<Vector> places = surface.vertices;
    if (options.magnify)
        std::ranges::transform(places, places.begin(), options.magnify);
    // The simplifier needs room for as many indices as it was given, even if it returns far fewer.
    std::vector<uint32_t> corners(surface.corners.size());
    // The target counts indices, three for each triangle. An allowed error of 1 is as large as the
    // mesh itself, so in practice the count decides when to stop. The result can still be larger
    // if the shape of the mesh allows no more.
    corners.resize(meshopt_simplify(corners.data(), surface.corners.data(), corners.size(), &places[0].x,
                                    places.size(), sizeof(Vector), 3 * triangleCount, 1));
    surface.corners = corners;
    // Puts the vertices in the order of their use, drops those that no corner names, and rewrites
    // the corners to match. So the new corners must be in the surface before this call.
    surface.vertices.resize(meshopt_optimizeVertexFetch(surface.vertices.data(), surface.corners.data(),
                                                        corners.size(), surface.vertices.data(),
                                                        surface.vertices.size(), sizeof(Vector)));
}

/// Triangles that lie in a cut aren't part of the skin; simplifying makes some.
void RemoveCutTriangles(Surface& surface, float bottom) {
    std::vector<uint32_t> corners;
    for (size_t i = 0; i < surface.corners.size(); i += 3) {
        const auto first = surface.corners.begin() + static_cast<ptrdiff_t>(i);
        const auto isInMiddle = [&](uint32_t corner) { return surface.vertices[corner].x == 0; };
        const auto isAtBottom = [&](uint32_t corner) { return surface.vertices[corner].y == bottom; };
        // All three corners must lie in the same cut. A triangle that touches it with one corner
        // or one edge belongs to the skin and stays.
        if (!std::all_of(first, first + 3, isInMiddle) && !std::all_of(first, first + 3, isAtBottom))
            corners.insert(corners.end(), first, first + 3);
    }
    surface.corners = corners;
}

/// Improves where the vertices lie. Those on the cuts stay there: in the middle and at the bottom.
class Smoother {
public:
    // The step is both the distance at which the solid is sampled and the limit for a single move.
    // Surface and solid are only referred to.
    Smoother(Surface& surface, const Solid& solid, float step, float bottom)
        : surface_(surface), solid_(solid), step_(step), bottom_(bottom) {}

    /// The tracer places vertices only nearly right.
    void MoveOntoSolid() {
        for (Vector& vertex : surface_.vertices)
            for (int i = 0; i < 3; ++i) {
                // Without the part that leads off a cut, the gradient moves the vertex within that
                // cut.
                const Vector gradient = KeepOnCuts(vertex, GetGradient(solid_, vertex, step_));
                // Divided by the squared length, because the gradient is multiplied in once more
                // below. For a distance of 0.2 and a gradient of length 0.5 this is 0.8, so the
                // vertex goes 0.4, which at that slope is just the 0.2. The lower bound stops wild
                // jumps where the solid is nearly flat.
                const float move = solid_(vertex) / std::max(gradient.Dot(gradient), 0.1f);
                vertex -= gradient * std::clamp(move, -step_, step_);
            }
    }

    /// Evens the triangles out: each vertex goes a part of the way to the middle of its neighbours, along the
    /// surface.
    void Relax() {
        // All sums are gathered before the first vertex moves, so the result doesn't depend on the
        // order of the vertices.
        std::vector<Vector> sums(surface_.vertices.size());
        std::vector<float> counts(surface_.vertices.size());
        for (size_t i = 0; i < surface_.corners.size(); ++i) {
            const uint32_t vertex = surface_.corners[i];
            // The next corner of the same triangle: from 3 to 4, 4 to 5, and 5 back to 3.
            const uint32_t next = surface_.corners[i % 3 == 2 ? i - 2 : i + 1];
            // An edge between two triangles is counted twice and an open one once, so neighbours
            // along a border weigh half as much.
            sums[vertex] += surface_.vertices[next];
            sums[next] += surface_.vertices[vertex];
            ++counts[vertex];
            ++counts[next];
        }
        for (size_t i = 0; i < surface_.vertices.size(); ++i) {
            Vector& vertex = surface_.vertices[i];
            const Vector normal = GetDirection(GetGradient(solid_, vertex, step_));
            const Vector move = sums[i] / counts[i] - vertex;
            // Without its part along the normal, the move slides over the surface instead of
            // flattening bends. Going only 0.3 of the way keeps it gentle.
            vertex += KeepOnCuts(vertex, move - normal * normal.Dot(move)) * 0.3f;
        }
    }

private:
    // Sets the blocked part to exactly 0, so a coordinate on a cut keeps its value bit by bit and
    // is recognised again next time. A vertex on both cuts can move only in z.
    Vector KeepOnCuts(const Vector& vertex, Vector move) const {
        if (vertex.x == 0)
            move.x = 0;
        if (vertex.y == bottom_)
            move.y = 0;
        return move;
    }

    Surface& surface_;
    const Solid& solid_;
    const float step_;
    const float bottom_;
};

// Vertices in the middle are their own partners, so both halves share them and no seam opens. With
// x values of 0, -1 and -2 the partners are 0, 3 and 4.
void AddMirrored(Surface& surface) {
    const auto count = static_cast<uint32_t>(surface.vertices.size());
    std::vector<uint32_t> partners(count);
    for (uint32_t i = 0; i < count; ++i) {
        // A copy, because adding to the list may move it in memory.
        const auto [x, y, z] = surface.vertices[i];
        partners[i] = x == 0 ? i : static_cast<uint32_t>(surface.vertices.size());
        if (x != 0)
            surface.vertices.push_back({-x, y, z});
    }
    // The end is fixed before the list grows. Mirroring turns triangles inside out, so the last
    // two corners change places to turn them back.
    for (size_t i = 0, end = surface.corners.size(); i < end; i += 3)
        for (const size_t corner : {i, i + 2, i + 1})
            surface.corners.push_back(partners[surface.corners[corner]]);
}

/// Those of the solid, so that few triangles look smooth. At a sharp edge each triangle takes the normal of
/// its own side.
void ComputeNormals(Surface& surface, const Solid& solid, float step, float bottom) {
    constexpr float SharpEdge = 0.75f; // cosine of the angle between the triangle and its normal
    const auto getNormal = [&](const Vector& place) { return GetDirection(GetGradient(solid, place, step)); };
    const auto getMiddle = [&](size_t triangle) {
        const uint32_t* const corners = &surface.corners[triangle];
        return (surface.vertices[corners[0]] + surface.vertices[corners[1]] + surface.vertices[corners[2]]) /
               3;
    };
    // Large triangles also hear what is around their corners, or each would show where they lie in a bend.
    std::vector<Vector> normals;
    // One normal for each vertex first; the loop after it adds what lies halfway to the middle of
    // each triangle around. A vertex with six triangles thus has its own normal with weight 1 and
    // theirs with 3 together.
    for (const Vector& vertex : surface.vertices)
        normals.push_back(getNormal(vertex));
    for (size_t i = 0; i < surface.corners.size(); ++i) {
        const Vector& vertex = surface.vertices[surface.corners[i]];
        normals[surface.corners[i]] += getNormal(vertex + (getMiddle(i - i % 3) - vertex) * 0.5f) * 0.5f;
    }
    for (size_t i = 0; i < surface.corners.size(); i += 3) {
        const auto getPlace = [&](size_t k) { return surface.vertices[surface.corners[i + k]]; };
        const Vector face = GetDirection((getPlace(1) - getPlace(0)).Cross(getPlace(2) - getPlace(0)));
        const Vector middle = getMiddle(i);
        const bool isBottom = getPlace(0).y == bottom && getPlace(1).y == bottom && getPlace(2).y == bottom;
        for (size_t k = 0; k < 3; ++k) {
            Vector normal = GetDirection(normals[surface.corners[i + k]]);
            // More than about 41 degrees off means that the vertex lies on a sharp edge, where its
            // normal is a mixture of both sides. A place a little further inside the triangle
            // hears only its own side more clearly.
            if (normal.Dot(face) < SharpEdge)
                normal = getNormal(getPlace(k) + (middle - getPlace(k)) * 0.3f);
            // At the bottom the solid goes on beneath the cut, so its gradient says nothing about
            // the flat closing face, and the triangle's own normal is taken.
            surface.normals.push_back(isBottom ? face : TurnOutwards(normal, face));
        }
    }
}

/// Closes what the bottom of the box has cut off.
void AddBottom(Surface& surface) {
    std::map<uint32_t, uint32_t> border; // from each vertex to the next one
    {
        std::set<std::pair<uint32_t, uint32_t>> edges;
        for (size_t i = 0; i < surface.corners.size(); ++i) {
            const uint32_t start = surface.corners[i];
            const uint32_t end = surface.corners[i % 3 == 2 ? i - 2 : i + 1];
            // Each edge between two triangles comes up once in each direction and cancels out.
            // What remains has a triangle on one side only.
            if (edges.erase({end, start}) == 0)
                edges.emplace(start, end);
        }
        // From here on there is one way onwards from each border vertex, so the border must not
        // touch itself at a vertex.
        border.insert(edges.begin(), edges.end());
    }
    // There may be several openings, and each one gets its own loop and its own fan of triangles.
    while (!border.empty()) {
        std::vector<uint32_t> loop;
        // Starts anywhere and takes out each edge as it is walked. The loop ends when it is back
        // at the start, whose edge is already gone.
        for (auto place = border.begin(); place != border.end(); place = border.find(loop.back())) {
            loop.push_back(place->second);
            border.erase(place);
        }
        const auto centre = static_cast<uint32_t>(surface.vertices.size());
        Vector sum;
        for (const uint32_t vertex : loop)
            sum += surface.vertices[vertex];
        surface.vertices.push_back(sum / static_cast<float>(loop.size()));
        // Runs against the border edges, so that the fan looks outwards like the skin beside it. A
        // loop of n vertices gives n triangles.
        for (size_t i = 0; i < loop.size(); ++i)
            surface.corners.insert(surface.corners.end(), {loop[(i + 1) % loop.size()], loop[i], centre});
    }
}

} // namespace

Surface::Surface(const Solid& solid, const Options& options) {
    Tracer(solid, options, *this).Run();
    // A symmetric surface is doubled later, so only half of the triangles are allowed here: 500
    // for a limit of 1000. Those that close the bottom come on top.
    Simplify(*this, options.symmetric ? options.maximumTriangleCount / 2 : options.maximumTriangleCount,
             options);
    RemoveCutTriangles(*this, options.minimum.y);
    Smoother smoother(*this, solid, options.cellSize / 2, options.minimum.y);
    smoother.MoveOntoSolid();
    // Evening out pulls vertices slightly off a bent surface, so each round ends by putting them
    // back.
    for (int i = 0; i < 3; ++i) {
        smoother.Relax();
        smoother.MoveOntoSolid();
    }
    // Must come before the bottom is closed: `AddBottom` fills every open border, and without the
    // other half the cut in the middle would be one too.
    if (options.symmetric)
        AddMirrored(*this);
    AddBottom(*this);
    // Comes last, because it adds exactly one normal for each corner that exists by now.
    ComputeNormals(*this, solid, options.cellSize * 0.6f, options.minimum.y);
}

void Surface::Add(const Surface& other) {
    // Read before anything is added, as it shifts the other surface's corners: with 10 vertices
    // here, its corner 2 becomes 12. Normals belong to corners by their order and need no shift.
    const auto count = static_cast<uint32_t>(vertices.size());
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
    normals.insert(normals.end(), other.normals.begin(), other.normals.end());
    for (const uint32_t corner : other.corners)
        corners.push_back(count + corner);
    lines.insert(lines.end(), other.lines.begin(), other.lines.end());
}

// Normals stay as they are, since an even scale with a positive factor doesn't change directions.
void Surface::Scale(float factor) {
    for (Vector& vertex : vertices)
        vertex = vertex * factor;
    for (std::vector<Vector>& line : lines)
        for (Vector& point : line)
            point = point * factor;
}
