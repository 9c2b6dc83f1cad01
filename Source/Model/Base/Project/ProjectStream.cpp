/*
 * Reads and writes the stream of a project, driven by one table, `Pieces`, whose order is the
 * order in the file. Around the pieces lie up to three layers that depend on the version: a
 * checksum, a tag inside it, and compression inside that. `Deserialize` puts readers on top of
 * each other in this order and `Serialize` does the same with writers. `ReadPieces` then fills a
 * silent project, completes it and ends the loading, so later pieces can rely on earlier ones but
 * no listener sees a half-read project.
 */
#include "Model/Base/Project/ProjectStream.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MtDeflateStreamWriter.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectCompletion.h"
#include "Model/Base/Records/LateChange.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "Model/Base/Universes/Snapshot.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace Model::Base {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::String;
using Core::Types::Uuid;
using Reading = ProjectDeserializationContext;
using Writing = ProjectSerializationContext;

namespace {

namespace Since {
constexpr LateChange Checksum{2023000014, 2024000002};
constexpr LateChange Tag{2019002000, 2020000006};
constexpr LateChange TwoBytes{2023000015, 2024000003};
constexpr uint32_t Packing = 2019000003;
// Nine-digit versions are older than those that begin with a year. As 240000003 is less than
// 2019000003, a plain comparison orders them all.
constexpr uint32_t UniversesInFilterSets = 240000000;
constexpr uint32_t UniverseNumbers = 240000003;
constexpr uint32_t UsedPatchNumber = 2019000008; ///< Before, it was stored without a use.
} // namespace Since

// One stretch of the stream. `read` must consume exactly the bytes that `write` produces for the
// same version, as nothing marks where the next piece begins. These are plain function pointers,
// so what a piece works on is given as a template argument and not captured.
struct Piece {
    const char* name; ///< Only for those who read the list.
    bool (*isIn)(uint32_t version);
    void (*read)(Reading&, StreamReader&, Project&);
    void (*write)(Writing&, StreamWriter&, const Project&);
};

// Which versions have a piece

using Gate = bool (*)(uint32_t version);

bool Always(uint32_t) {
    return true;
}

// The first version is included: `From<2021000002>` accepts 2021000002 itself.
template <uint32_t First>
bool From(uint32_t version) {
    return version >= First;
}

// The end is excluded: `Before<2023000003>` accepts 2023000002 but not 2023000003.
template <uint32_t End>
bool Before(uint32_t version) {
    return version < End;
}

bool HasTwoBytes(uint32_t version) {
    return Since::TwoBytes.IsIn(version);
}

// Values

template <auto... Properties>
constexpr Piece Values(const char* name, Gate isIn = Always) {
    // The order of the template arguments is the order in the stream, so swapping two of them
    // changes the format.
    return {name, isIn,
            [](Reading&, StreamReader& reader, Project& project) {
                ReadProperties(reader, project.*Properties...);
            },
            [](Writing&, StreamWriter& writer, const Project& project) {
                WriteProperties(writer, project.*Properties...);
            }};
}

/// Written as zeros.
template <uint32_t Size>
constexpr Piece Ignored(const char* name, Gate isIn = Always) {
    return {name, isIn,
            [](Reading&, StreamReader& reader, Project&) {
                // The bytes are read and dropped so that the next piece starts at its own first
                // byte.
                uint8_t bytes[Size];
                reader.Read(bytes, Size);
            },
            [](Writing&, StreamWriter& writer, const Project&) {
                constexpr uint8_t bytes[Size] = {};
                writer.Write(bytes, Size);
            }};
}

// Lists

template <auto List>
constexpr Piece Items(const char* name, Gate isIn = Always) {
    return {name, isIn,
            [](Reading& context, StreamReader& reader, Project& project) {
                ReadItems(context, reader, project, project.*List);
            },
            [](Writing& context, StreamWriter& writer, const Project& project) {
                WriteItems(context, writer, project.*List);
            }};
}

// Filter sets come before universes in `Pieces`, so they are there to take the universes in. A
// project of version 230000014 gets both additions, one of version 240000001 gets only the
// numbers.
void ReadUniverses(Reading& context, StreamReader& reader, Project& project) {
    ReadItems(context, reader, project, project.universes);
    if (context.version < Since::UniversesInFilterSets)
        ProjectCompletion::AddUniversesToFilterSets(project);
    if (context.version < Since::UniverseNumbers)
        ProjectCompletion::NumberUniverses(project);
}

/// Hundreds of different people take long to build.
void ReadObjects(Reading& context, StreamReader& reader, Project& project) {
    // Objects are gathered here first and join the project only after their meshes have been made.
    // If reading fails, they are dropped and the project has none of them.
    std::vector<std::unique_ptr<Object>> objects;
    context.attachesLater = true;
    const auto count = reader.Read<uint32_t>();
    // Checking for failure in every round keeps a wrong count from running on after the end of the
    // stream.
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i)
        objects.push_back(Object::Deserialize(context, reader, project));
    context.attachesLater = false;
    if (context.IsFailed() || reader.IsFailed())
        return;

    // Reading the objects has left functions here that make meshes. Taking them out leaves the
    // context with an empty list.
    const auto makers = std::exchange(context.meshMakers, {});
    std::vector<std::vector<StoredBodyModel::Handle>> meshes(makers.size()); // They stay as long as this.
    // Each call writes to its own element of a vector that already has its full size, so the
    // threads need no lock.
    Core::Concurrency::ParallelFor(static_cast<uint32_t>(makers.size()),
                                   [&](uint32_t i) { meshes[i] = makers[i](); });
    // The objects are appended one after another, in the order of the file.
    for (std::unique_ptr<Object>& object : objects)
        project.objects.AppendWithoutUndo(std::move(object));
}

// Everything else

void ReadLogo(Reading& context, StreamReader& reader, Project& project) {
    project.drawingLogo.Store(ReadPicture<ImageStoredImage>(context, reader, project.imageStore.Get()));
}

void WriteLogo(Writing& context, StreamWriter& writer, const Project& project) {
    WritePicture(context, writer, project.drawingLogo.Get());
}

// The number is read in any case, because older versions store it too. There it is dropped, and
// the property keeps its default of 0.
void ReadPatchChannelOffset(Reading& context, StreamReader& reader, Project& project) {
    const auto number = reader.Read<uint32_t>();
    if (context.version >= Since::UsedPatchNumber)
        project.patchChannelOffset.Store(number);
}

// Older versions get 0, which keeps the four bytes in their place.
void WritePatchChannelOffset(Writing& context, StreamWriter& writer, const Project& project) {
    writer.Write<uint32_t>(context.version >= Since::UsedPatchNumber ? project.patchChannelOffset.Get() : 0);
}

/// A reference to an item of a list; nil for none.
template <auto Reference, auto List>
constexpr Piece Current(const char* name) {
    return {name, Always,
            [](Reading&, StreamReader& reader, Project& project) {
                const Uuid identity = reader.ReadUuid();
                // A nil identity leaves the reference untouched. Otherwise the list must have been
                // read already, which is why these pieces stand at the end of the table, behind
                // scenes and layers.
                if (!identity.IsNil())
                    (project.*Reference).Set((project.*List).Find(identity), false);
            },
            [](Writing&, StreamWriter& writer, const Project& project) {
                WriteReference(writer, (project.*Reference).Get());
            }};
}

// The table is the format. Moving an entry, or adding one without a gate, makes existing files
// unreadable, because every byte behind it is then taken for something else. A new piece needs a
// gate that starts with a new version, and one that is no longer used needs an end.
constexpr Piece Pieces[] = {
    Values<&Project::projectName, &Project::projectLocation, &Project::projectDate>("project"),
    Values<&Project::text1, &Project::text2, &Project::text3, &Project::text4, &Project::text5>(
        "texts", From<2021000002>),
    Values<&Project::clientName>("client"),
    {"logo", Always, ReadLogo, WriteLogo},
    Values<&Project::authorName, &Project::versionName>("author"),
    {"rendering settings", Always,
     [](Reading& context, StreamReader& reader, Project& project) {
         project.renderingSettings->Deserialize(context, reader);
     },
     [](Writing& context, StreamWriter& writer, const Project& project) {
         project.renderingSettings->Serialize(context, writer);
     }},
    Values<&Project::insertionPointOffset>("insertion"),
    Ignored<4>("unused number", Before<2023000003>),
    Values<&Project::transformOffset, &Project::transformAngle, &Project::cloneOffset, &Project::cloneAngle>(
        "transformation"),
    Values<&Project::cloneCount>("count of clones"),
    Values<&Project::mirrorsSideways, &Project::mirrorsCopy>("flags", From<2021000006>),
    Values<&Project::sequentialUnitPrefix, &Project::sequentialUnitPostfix, &Project::sequentialUnitStart,
           &Project::sequentialUnitOverlap, &Project::sequentialUnitGap>("units"),
    Values<&Project::sequentialCircuitPrefix, &Project::sequentialCircuitPostfix,
           &Project::sequentialCircuitStart, &Project::sequentialCircuitOverlap,
           &Project::sequentialCircuitGap, &Project::sequentialChannelStart,
           &Project::sequentialChannelOverlap, &Project::sequentialChannelGap>("circuits and channels"),
    Values<&Project::mediaWidth, &Project::mediaHeight>("media size", From<240000004>),
    Ignored<2>("unused bytes", HasTwoBytes),
    {"UI settings", Always,
     [](Reading& context, StreamReader& reader, Project& project) {
         project.uiSettings.Deserialize(context, reader);
     },
     [](Writing&, StreamWriter& writer, const Project& project) { project.uiSettings.Serialize(writer); }},
    Items<&Project::layers>("layers"),
    Items<&Project::filterSets>("filter sets"),
    {"universes", Always, ReadUniverses,
     [](Writing& context, StreamWriter& writer, const Project& project) {
         WriteItems(context, writer, project.universes);
     }},
    Items<&Project::plotStyles>("plot styles"),
    Items<&Project::views>("views"),
    Items<&Project::cameraPositions>("camera positions", From<220000004>),
    Items<&Project::cameraPositionCatalogs>("camera position catalogues", From<2022000017>),
    Items<&Project::mappingRegions>("mapping regions", From<2020000014>),
    Items<&Project::scenes>("scenes"),
    Items<&Project::videoCaptures>("video inputs", From<230000001>),
    Items<&Project::mediaPlayers>("media players"),
    Items<&Project::textureGenerators>("texture generators", From<230000014>),
    Items<&Project::materials>("materials"),
    {"objects", Always, ReadObjects,
     [](Writing& context, StreamWriter& writer, const Project& project) {
         WriteItems(context, writer, project.objects);
     }},
    Items<&Project::fixtureGroups>("fixture groups", From<2020000001>),
    Items<&Project::filters>("filters"),
    Items<&Project::gobos>("gobos"),
    Items<&Project::frameLists>("frame lists"),
    Items<&Project::plotSymbols>("plot symbols", From<2022000003>),
    Items<&Project::snapshots>("snapshots"),
    Items<&Project::plots>("plots"),
    Items<&Project::reports>("reports"),
    {"patch start", Always,
     [](Reading&, StreamReader& reader, Project& project) { project.patchStartAddress.Deserialize(reader); },
     [](Writing&, StreamWriter& writer, const Project& project) {
         project.patchStartAddress.Serialize(writer);
     }},
    Values<&Project::patchFixtureOverlap>("patch overlap"),
    {"patch number", Always, ReadPatchChannelOffset, WritePatchChannelOffset},
    Current<&Project::currentScene, &Project::scenes>("current scene"),
    Current<&Project::currentDrawingLayer, &Project::layers>("current drawing layer"),
};

// The layers around the pieces

bool IsTagAccepted(const Reading& context, StreamReader& reader) {
    // Both values are read before anything is decided, so the reader stands behind them when the
    // tag is accepted. A tag counts only if the stream requires it and the context insists on a
    // match; null then matches nothing but null.
    const String tag = reader.ReadString();
    const bool isRequired = reader.Read<bool>();
    return !isRequired || !context.mustMatchTag ||
           (tag.IsNull() == context.tag.IsNull() && tag == context.tag);
}

/// Unpacks on a thread of its own, which is done when this is gone.
class Unpacker {
public:
    explicit Unpacker(StreamReader& source) : packed_(source), reader(packed_) { reader.ShareStrings(); }

private:
    // It must be declared before `reader`, which is built on it. Members are destroyed in reverse
    // order, so `reader` goes first and never outlives its source.
    Core::IO::InflateStreamReader packed_;

public:
    Core::IO::AsyncStreamReader reader;
};

/// To the end: what unpacks the stream can't tell before. It may be very long; then so much is enough.
uint32_t CountRemaining(StreamReader& reader) {
    uint8_t bytes[4096];
    uint32_t count = 0;
    uint32_t size = 0;
    // The sum can't overflow: it is at most 2147483646 before the last addition of up to 4096,
    // which fits into 32 bits.
    while (count < INT32_MAX && (size = reader.ReadSome(bytes, sizeof(bytes))) > 0)
        count += size;
    return count;
}

// Returns early on any failure and leaves the project silent and incomplete. The caller discards
// it in each of these cases.
void ReadPieces(Reading& context, StreamReader& reader, Project& project) {
    const DocumentWriteTransactionLock transaction(&project);
    project.BeginLoading();
    for (const Piece& piece : Pieces) {
        if (!piece.isIn(context.version))
            continue;
        piece.read(context, reader, project);
        if (context.IsFailed() || reader.IsFailed())
            return;
    }
    // Damaged pictures aren't set as a failure of the context. The flag makes `ProjectFile` read
    // everything again without decoding ahead.
    if (context.decodesAhead && !project.imageStore->FinishDecoding()) {
        context.hasDamagedPictures = true;
        return;
    }
    // Completing comes before the end of loading, so its changes are still made in silence.
    ProjectCompletion::Complete(context, project);
    project.EndLoading();
    // Bytes left over mean that the pieces didn't match what was written, so the project is
    // refused although all of them could be read.
    if (const uint32_t remaining = CountRemaining(reader))
        context.SetFailure(Core::Types::Format(U"{0} trailing project bytes.", remaining));
}

// When the stream has failed, that comes first, as the message of the context may merely follow
// from it. A context without a message then leaves just "Stream error."
String DescribeFailure(const Reading& context, bool hasStreamFailed) {
    if (!hasStreamFailed)
        return context.GetMessage();
    return context.GetMessage().IsNull() ? String(U"Stream error.")
                                         : Core::Types::Format(U"Stream error. {0}", context.GetMessage());
}

} // namespace

std::unique_ptr<Project> ProjectStream::Deserialize(Reading& context, StreamReader& reader,
                                                    ProjectError& error) {
    // The first byte, which `Serialize` writes as `flag`, is skipped.
    reader.Read<uint8_t>();
    context.version = reader.Read<uint32_t>();
    if (context.version > NewestVersion)
        return error.Set(ProjectError::Code::TooNew);

    // It lives outside the block below because its result is needed after unpacking. Flag and
    // version are read before it exists, so the checksum doesn't cover them.
    std::optional<Core::IO::CrcStreamReader> checked;
    StreamReader* source = &reader;
    if (Since::Checksum.IsIn(context.version))
        source = &checked.emplace(reader);
    // The tag is inside the checksum but not compressed, so it must be read before the unpacker
    // takes over the source.
    if (Since::Tag.IsIn(context.version) && !IsTagAccepted(context, *source))
        return error.Set(ProjectError::Code::OtherTag);

    std::unique_ptr<Project> project = Project::Create();
    project->storedVersion = context.version;
    bool hasStreamFailed = false;
    {
        // The block ends the unpacking thread before the checksum is evaluated; otherwise the
        // thread could still be reading from `checked`.
        std::optional<Unpacker> unpacker;
        if (context.version >= Since::Packing)
            source = &unpacker.emplace(*source).reader;
        ReadPieces(context, *source, *project);
        // This has to be asked inside the block, as `source` may point into the unpacker.
        hasStreamFailed = source->IsFailed();
    }
    // `error` stays without a code here, since the caller recognises this case by the flag of the
    // context.
    if (context.hasDamagedPictures)
        return nullptr;
    // The counts are passed on even if the project is refused below.
    error.refusedIdentities = context.refusedIdentities;
    error.unresolvedGroupMembers = context.unresolvedGroupMembers;
    // The checksum is judged before other failures. Damaged bytes often make a piece unreadable as
    // well, and `Damaged` names the cause.
    if (checked && !checked->GetErrorMessage().IsNull()) {
        Core::Log(Core::LogLevel::Error, U"Model::Base::Project::Deserialize",
                  Core::Types::Format(U"Integrity check on Project stream failed: {0}",
                                      checked->GetErrorMessage()));
        return error.Set(ProjectError::Code::Damaged, checked->GetErrorMessage());
    }
    if (hasStreamFailed || context.IsFailed())
        return error.Set(ProjectError::Code::Unreadable, DescribeFailure(context, hasStreamFailed));
    return project;
}

// Mirrors `Deserialize` for the version of the context, which may be an older one: layers and
// pieces that it doesn't have are left out. Failures are noted in the context and not returned, so
// the caller has to look there.
void ProjectStream::Serialize(const Project& project, Writing& context, StreamWriter& writer, uint8_t flag) {
    writer.Write<uint8_t>(flag);
    writer.Write<uint32_t>(context.version);
    std::optional<Core::IO::CrcStreamWriter> checked;
    StreamWriter* sink = &writer;
    if (Since::Checksum.IsIn(context.version))
        sink = &checked.emplace(writer);
    if (Since::Tag.IsIn(context.version)) {
        sink->WriteString(context.tag);
        // One byte, which is read back as a bool.
        sink->Write<uint8_t>(context.tagRequired);
    }
    std::optional<Core::IO::MtDeflateStreamWriter> packer;
    if (context.version >= Since::Packing)
        sink = &packer.emplace(*sink, 3);
    for (const Piece& piece : Pieces) {
        if (piece.isIn(context.version))
            piece.write(context, *sink, project);
    }
    // The packer must finish first, because it writes what it still holds into the checksum
    // writer. Finishing that one earlier would leave these bytes out of the checksum.
    if (packer) {
        packer->Finish();
        if (packer->IsFailed())
            context.SetFailure(U"Project compression error.");
    }
    if (checked)
        checked->Finish();
}

} // namespace Model::Base
