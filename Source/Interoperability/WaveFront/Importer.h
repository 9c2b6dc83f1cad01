#pragma once

#include "Core/Destructable.h"
#include "Core/IO/StreamReader.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <deque>
#include <functional>

namespace Interoperability::WaveFront {

class ImportConveyor;

/// Reads a Wavefront model (OBJ) with its material libraries (MTL), and hands every line and face to a
/// conveyor. An importer is for one model.
///
/// What it doesn't understand it reports and leaves out; unknown keywords are ignored. A subclass may show
/// the progress and the messages, and let the user cancel.
class Importer : public Core::Destructable {
public:
    using String = Core::Types::String;

    struct Material {
        String name;
        Core::Types::Color ambient = 0xFFFFFFFF;
        Core::Types::Color diffuse = 0xFFFFFFFF;
        Core::Types::Color specular = 0xFFFFFFFF;
        Core::Types::Ref<Core::Imaging::Image> texture; ///< May be null.
        Core::Types::Composite::Vector2f textureScale = {1, 1};
    };

    enum class Source { File, Resource };

    /// From the asset pack. False when there is no such item, or the import was cancelled.
    bool ImportResource(const String& name, ImportConveyor& conveyor);

    // False when the import was cancelled. Files named by the text are sought in the directory.

    bool ParseObj(Source source, Core::IO::StreamReader& reader, const String& directory,
                  ImportConveyor& conveyor);
    bool ParseMtl(Core::IO::StreamReader& reader, const String& directory);

    /// False also when there is no such file or item.
    bool LoadMaterialLibrary(Source source, const String& path);

    /// The first one of this name, or null.
    const Material* FindMaterial(const String& name) const;

    virtual bool IsCancelled() { return false; }     ///< Asked before each line.
    virtual void ReportProgress() {}                 ///< About once in a second, and after each file.
    virtual void ReportInformation(const String&) {} ///< What is being read.
    virtual void ReportAdvice(const String&) {}      ///< What the user could do better.
    virtual void ReportProblem(const String&) {}     ///< What was left out.

private:
    /// Calls the function with each line, without the blanks around it, and its number.
    bool ForEachLine(Core::IO::StreamReader& reader,
                     const std::function<void(const String& line, uint32_t number)>& function);

    std::deque<Material> materials_; ///< Conveyors may keep pointers to them.
};

} // namespace Interoperability::WaveFront
