/*
 * Collects the geometry of a model as flat outlines. The importer calls the conveyor for what it
 * finds, and the conveyor appends a shape to a vector that ImportShapes owns and returns.
 * Materials and texture coordinates are ignored.
 */
#include "Interoperability/WaveFront/PlotSymbolImporter.h"

#include "Interoperability/WaveFront/ImportConveyor.h"

#include <span>

namespace Interoperability::WaveFront {

namespace {

class PlotSymbolImportConveyor : public ImportConveyor {
public:
    using Shape = PlotSymbolImporter::Shape;

    explicit PlotSymbolImportConveyor(std::vector<Shape>& shapes) : shapes_(shapes) {}

    void AddLine(const Material*, const Vector3f& start, const Vector3f& end) override {
        Add(Shape::Line, Vectors<2>{start, end});
    }
    void AddTriangle(const Material*, const Vectors<3>& positions, const TextureCoordinates<3>&) override {
        Add(Shape::Face, positions);
    }
    void AddQuad(const Material*, const Vectors<4>& positions, const TextureCoordinates<4>&) override {
        Add(Shape::Face, positions);
    }

private:
    void Add(Shape::Type type, std::span<const Vector3f> positions) {
        Shape& shape = shapes_.emplace_back(Shape{type, {}});
        // Leaving out y is the view from above: (1, 5, 2) becomes (1, 2).
        for (const Vector3f& position : positions)
            shape.points.Add({position.x, position.z});
    }

    std::vector<Shape>& shapes_;
};

} // namespace

std::optional<std::vector<PlotSymbolImporter::Shape>>
PlotSymbolImporter::ImportShapes(const Core::Types::String& name) {
    std::vector<Shape> shapes;
    PlotSymbolImportConveyor conveyor(shapes);
    // A failure drops the shapes collected so far. A model without geometry still succeeds, with
    // an empty vector.
    if (!Importer().ImportResource(name, conveyor))
        return {};
    return shapes;
}

} // namespace Interoperability::WaveFront
