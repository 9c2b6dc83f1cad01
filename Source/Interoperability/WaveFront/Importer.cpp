/*
 * Drives the reading of a model and its material libraries. ImportResource and LoadMaterialLibrary
 * open the data, ParseObj and ParseMtl set up a parser, and ForEachLine feeds it line by line
 * until the end or a cancellation. Geometry goes to the conveyor; materials are kept in the
 * importer, where FindMaterial looks them up by name.
 */
#include "Interoperability/WaveFront/Importer.h"

#include "Core/Clock.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Interoperability/WaveFront/MtlParser.h"
#include "Interoperability/WaveFront/ObjParser.h"

#include <algorithm>

namespace Interoperability::WaveFront {

using Core::IO::File;
using Core::IO::MemoryStreamReader;
using Core::IO::StreamReader;
using Core::Types::Format;
using Core::Types::String;

namespace {

// Reports the failure itself, so callers only have to return.
const Core::Resource::Item* FindResource(Importer& importer, const String& name) {
    const Core::Resource::Item* const item = Core::Resource::Find(name.ToAscii().get());
    if (!item)
        importer.ReportProblem(Format(U"Failed to locate resource '{0}'.", name));
    return item;
}

} // namespace

bool Importer::ImportResource(const String& name, ImportConveyor& conveyor) {
    ReportInformation(Format(U"Loading model file '{0}'..", name));
    const Core::Resource::Item* const item = FindResource(*this, name);
    if (!item)
        return false;
    MemoryStreamReader reader(item->Bytes());
    const bool isComplete = ParseObj(Source::Resource, reader, File::GetDirectoryPart(name), conveyor);
    // Reported after a cancelled import too.
    ReportProgress();
    return isComplete;
}

bool Importer::ParseObj(Source source, StreamReader& reader, const String& directory,
                        ImportConveyor& conveyor) {
    constexpr uint32_t LinesBetweenChecks = 1000; // Models have millions of lines.
    constexpr uint32_t Interval = 1000;
    uint32_t lastReport = Core::GetMilliseconds();
    ObjParser parser(*this, source, directory, conveyor);
    const bool isComplete = ForEachLine(reader, [&](const String& line, uint32_t number) {
        if (number % LinesBetweenChecks == 0 && Core::GetMilliseconds() - lastReport > Interval) {
            ReportProgress();
            lastReport = Core::GetMilliseconds();
        }
        parser.ReadLine(line, number);
    });
    // Called after a cancellation as well; only the result tells the two apart.
    conveyor.Finish();
    return isComplete;
}

bool Importer::ParseMtl(StreamReader& reader, const String& directory) {
    MtlParser parser(*this, directory, materials_);
    return ForEachLine(reader, [&](const String& line, uint32_t number) { parser.ReadLine(line, number); });
}

bool Importer::ForEachLine(StreamReader& reader,
                           const std::function<void(const String&, uint32_t)>& function) {
    // Cancellation is asked for before reading, so no further line is handed on. Line numbers
    // begin at 1.
    for (uint32_t number = 1; !IsCancelled(); ++number) {
        const String line = reader.ReadLine();
        // Only null ends the file. Blank lines are passed on as empty text, which keeps the
        // numbers in step with the file.
        if (line.IsNull())
            return true;
        function(line.Trim(), number);
    }
    return false;
}

bool Importer::LoadMaterialLibrary(Source source, const String& path) {
    ReportInformation(Format(U"Loading material library '{0}'..", path));
    // Shared by both sources. Names in the library are sought beside the library, which may lie
    // elsewhere than the model.
    const auto parse = [&](StreamReader& reader) {
        const bool isComplete = ParseMtl(reader, File::GetDirectoryPart(path));
        ReportProgress();
        return isComplete;
    };
    if (source == Source::Resource) {
        const Core::Resource::Item* const item = FindResource(*this, path);
        if (!item)
            return false;
        MemoryStreamReader reader(item->Bytes());
        return parse(reader);
    }
    File file(path);
    if (!file.OpenRead()) {
        ReportProblem(Format(U"Failed to read file '{0}'.", path));
        return false;
    }
    Core::IO::FileStreamReader reader(file);
    return parse(reader);
}

const Importer::Material* Importer::FindMaterial(const String& name) const {
    const auto found =
        std::ranges::find_if(materials_, [&](const Material& material) { return material.name == name; });
    // Points into the deque, where appending more materials leaves it valid; a vector could move
    // them.
    return found == materials_.end() ? nullptr : &*found;
}

} // namespace Interoperability::WaveFront
