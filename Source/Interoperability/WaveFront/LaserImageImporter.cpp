/*
 * Turns the lines of a model into the point list of a laser image. The conveyor joins lines that
 * follow each other into one path, and any group or face between them breaks it. The image is
 * created from the collected points once the import has succeeded.
 */
#include "Interoperability/WaveFront/LaserImageImporter.h"

#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

using Communication::Base::LaserImage;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;

namespace {

class LaserImageImportConveyor : public ImportConveyor {
public:
    explicit LaserImageImportConveyor(Color color) : color_(color) {}

    // The colour of a point is that of the way to it. Lines A-B and B-C give A dark, B and C lit;
    // a following D-E adds D dark and E lit.
    void AddLine(const Material*, const Vector3f& start, const Vector3f& end) override {
        if (!isOpen_ || !(start == end_))
            AddPoint(start, 0);
        AddPoint(end, color_);
        end_ = end;
        isOpen_ = true;
    }
    void AddGroup(const String&) override { isOpen_ = false; }
    // Faces with normals arrive here too, through the defaults of the base class.
    void AddTriangle(const Material*, const Vectors<3>&, const TextureCoordinates<3>&) override {
        isOpen_ = false;
    }
    void AddQuad(const Material*, const Vectors<4>&, const TextureCoordinates<4>&) override {
        isOpen_ = false;
    }

    Ref<LaserImage> CreateImage() const {
        const auto image = LaserImage::Create(points_.GetCount());
        // Creation may fail, and the null is passed on.
        if (image)
            image->SetPoints({points_.GetData(), points_.GetCount()});
        return image;
    }

private:
    void AddPoint(const Vector3f& position, Color color) {
        points_.Add({position.x, -position.z, color.GetRed(), color.GetGreen(), color.GetBlue()});
    }

    const Color color_;
    Core::Types::Collections::ValBuffer<LaserImage::SourcePoint> points_;
    // Only compared while isOpen_ is set, so it needs no first value.
    Vector3f end_;        ///< Of the last line.
    bool isOpen_ = false; ///< Whether the next line may go on from there.
};

} // namespace

Ref<LaserImage> LaserImageImporter::ImportLaserImage(const String& name, Color color) {
    LaserImageImportConveyor conveyor(color);
    return Importer().ImportResource(name, conveyor) ? conveyor.CreateImage() : nullptr;
}

} // namespace Interoperability::WaveFront
