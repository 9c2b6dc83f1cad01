/*
 * Writes snapshots into the project's stream and restores them from it or from the block tree of
 * old projects. Each kind of record has a Write and a Read that must handle the same fields in the
 * same order. WriteAll and ReadAll choose among these overloads by record type, which takes them
 * from the snapshot's frames down to the camera, levels and stream records within a frame.
 * Failures are collected in the context or the reader while reading goes on, and the decision
 * whether a snapshot is handed out falls at the end.
 */
#include "Model/Base/Universes/Snapshot.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Jpeg.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Imaging::Image;
using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::String;
using CameraRecord = Snapshot::CameraRecord;
using DmxLevelsRecord = Snapshot::DmxLevelsRecord;
using Frame = Snapshot::Frame;
using MediaStreamRecord = Snapshot::MediaStreamRecord;
using Reading = ProjectDeserializationContext;
using Writing = ProjectSerializationContext;

namespace {

namespace Since {
constexpr uint32_t CameraValues = 2021000008;
constexpr uint32_t PlaybackRate = 2021000019;
constexpr uint32_t CameraMode = 2022000015;
} // namespace Since

// One list serves both directions, as WriteFields and ReadFields each pass in their own function
// object. The order here is the order in the record, so a field moved here changes the format.
void ListFirstFields(const auto& fields) {
    fields.Since(Since::PlaybackRate, &Snapshot::playbackRate);
    fields.Since(Since::CameraMode, &Snapshot::useCameraRecords);
    fields(&Snapshot::name);
}

void ListCameraFields(const auto& fields) {
    fields(&CameraRecord::cameraIdentifier, &CameraRecord::transformation);
    // In a record older than this the three values are missing, and they keep NotRecorded, -1,
    // from their declaration.
    fields.Since(Since::CameraValues, &CameraRecord::verticalFieldOfView, &CameraRecord::ambientLighting,
                 &CameraRecord::exposure);
}

void Write(Writing& context, StreamWriter& writer, const CameraRecord& record) {
    ListCameraFields(WriteFields(context, writer, record));
}
void Read(Reading& context, StreamReader& reader, CameraRecord& record) {
    ListCameraFields(ReadFields(context, reader, record));
}

void Write(Writing&, StreamWriter& writer, const DmxLevelsRecord& record) {
    writer.WriteUuid(record.fixtureIdentifier);
    writer.WriteUuid(record.modeIdentifier);
    writer.WriteBuffer(record.levels);
}
void Read(Reading& context, StreamReader& reader, DmxLevelsRecord& record) {
    record.fixtureIdentifier = reader.ReadUuid();
    record.modeIdentifier = reader.ReadUuid();
    context.ReadBuffer(reader, record.levels);
}

void Write(Writing&, StreamWriter& writer, const MediaStreamRecord& record) {
    writer.WriteString(record.recreationData);
    writer.WriteBuffer(record.videoFrameData);
    writer.WriteBuffer(record.laserFrameData);
}
void Read(Reading& context, StreamReader& reader, MediaStreamRecord& record) {
    record.recreationData = reader.ReadString();
    context.ReadBuffer(reader, record.videoFrameData);
    context.ReadBuffer(reader, record.laserFrameData);
}

// These two must stand before the templates. Argument-dependent lookup for a Frame searches
// Model::Base but not the unnamed namespace within it, so WriteAll and ReadAll find only the
// overloads declared above them.
void Write(Writing& context, StreamWriter& writer, const Frame& frame);
void Read(Reading& context, StreamReader& reader, Frame& frame);

template <typename Record>
void WriteAll(Writing& context, StreamWriter& writer, const std::vector<Record>& records) {
    writer.Write<uint32_t>(static_cast<uint32_t>(records.size()));
    for (const Record& record : records)
        Write(context, writer, record);
}
template <typename Record>
void ReadAll(Reading& context, StreamReader& reader, std::vector<Record>& records) {
    const auto count = reader.Read<uint32_t>();
    // The count comes from the stream and may be damaged, so nothing is reserved for it and the
    // loop ends with the first failure. The record that failed stays in the list, perhaps half
    // filled.
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i)
        Read(context, reader, records.emplace_back());
}

void Write(Writing& context, StreamWriter& writer, const Frame& frame) {
    writer.Write<uint32_t>(frame.timeOffset);
    WriteAll(context, writer, frame.cameraRecords);
    WriteAll(context, writer, frame.dmxLevelsRecords);
    WriteAll(context, writer, frame.mediaStreamRecords);
}
// Has to follow the order of Write above: the three lists carry nothing but their counts, so
// swapped lines would read one kind of record as another.
void Read(Reading& context, StreamReader& reader, Frame& frame) {
    frame.timeOffset = reader.Read<uint32_t>();
    ReadAll(context, reader, frame.cameraRecords);
    ReadAll(context, reader, frame.dmxLevelsRecords);
    ReadAll(context, reader, frame.mediaStreamRecords);
}

// Old projects

void Read(Reading& context, const BlockTree& block, Frame& frame) {
    block.GetValue(context, U"TimeOffset", frame.timeOffset);
    // The three kinds of children may be mixed. Each goes to the end of its own list, which keeps
    // the order within a kind, and children of other names are skipped.
    for (const BlockTree* const child : block.GetChildren()) {
        if (child->GetName() == U"CR") {
            CameraRecord& record = frame.cameraRecords.emplace_back();
            child->GetUuid(context, U"CI", record.cameraIdentifier);
            // Nothing else is taken from this block, so field of view, ambient lighting and
            // exposure stay NotRecorded.
            child->GetMatrix4f(context, U"T", record.transformation);
        } else if (child->GetName() == U"FCR") {
            DmxLevelsRecord& record = frame.dmxLevelsRecords.emplace_back();
            child->GetUuid(context, U"FI", record.fixtureIdentifier);
            child->GetUuid(context, U"AMLI", record.modeIdentifier);
            child->GetBytes(context, U"LV", record.levels);
        } else if (child->GetName() == U"MSFR") {
            MediaStreamRecord& record = frame.mediaStreamRecords.emplace_back();
            child->GetString(context, U"MSRD", record.recreationData);
            child->GetBytes(context, U"VFD", record.videoFrameData);
            child->GetBytes(context, U"LFD", record.laserFrameData);
        }
    }
}

} // namespace

// Picture and laser frame are independent: when one is null or can't be encoded, the other is
// still kept, and with neither the record still holds the stream's name.
MediaStreamRecord MediaStreamRecord::Create(const String& stream, const Image* picture,
                                            const Communication::Base::LaserImage* laserFrame) {
    MediaStreamRecord record;
    record.recreationData = stream;
    // A failed encoder may leave some bytes behind. They are dropped, because an empty buffer is
    // what stands for no picture.
    if (picture && !Core::Imaging::EncodeJpeg(*picture, record.videoFrameData))
        record.videoFrameData.Release();
    if (laserFrame && !laserFrame->Serialize(record.laserFrameData))
        record.laserFrameData.Release();
    return record;
}

const MediaStreamRecord* Frame::FindMediaStreamRecord(const String& stream) const {
    const auto found = std::ranges::find_if(mediaStreamRecords, [&stream](const MediaStreamRecord& record) {
        // Null and empty names are kept apart, whatever == says of the two: a null name finds only
        // a record whose name is null.
        return record.recreationData.IsNull() == stream.IsNull() && record.recreationData == stream;
    });
    // Points into the frame's own vector, so it is valid only until that vector changes or the
    // frame is destroyed.
    return found == mediaStreamRecords.end() ? nullptr : &*found;
}

Snapshot::Snapshot(Project* project) : ProjectItem(project, TypeValue::Snapshot) {}

void Snapshot::Serialize(Writing& context, StreamWriter& writer) const {
    ListFirstFields(WriteFields(context, writer, *this));
    // Tells the reader whether image data follows. Deserialize must not look for an image after a
    // false.
    writer.Write<bool>(!!thumbnail.Get());
    // The flag is already written by now, so a thumbnail that can't be written spoils the record.
    // The context is told, and the rest is written regardless.
    if (thumbnail.Get() && !thumbnail.Get()->Serialize(writer))
        context.SetFailure(U"Snapshot thumbnail image serialisation.");
    WriteAll(context, writer, frames);
    writer.Write<uint32_t>(duration);
}

std::unique_ptr<Snapshot> Snapshot::Deserialize(Reading& context, StreamReader& reader, Project* project) {
    auto snapshot = std::make_unique<Snapshot>(project);
    // Records from before 2022000015 lack this flag and count as using camera records, although a
    // new snapshot starts with false. It has to be set before the fields are read, so that a
    // stored flag can replace it.
    snapshot->useCameraRecords = true;
    ListFirstFields(ReadFields(context, reader, *snapshot));
    if (reader.Read<bool>()) {
        // Without data the thumbnail stays null and reading goes on with the frames.
        if (const auto data = Core::Imaging::ImageData::Deserialize(context, reader))
            snapshot->thumbnail.Store(Image::FromImageData(data, Core::Imaging::KeepData::Yes));
    }
    ReadAll(context, reader, snapshot->frames);
    snapshot->duration = reader.Read<uint32_t>();
    return CompleteRecord(context, reader, std::move(snapshot));
}

std::unique_ptr<Snapshot> Snapshot::DeserializeBlockTree(Reading& context, const BlockTree& block,
                                                         Project* project) {
    // This null sets no failure, unlike the one at the end. A caller that has to tell them apart
    // must ask the context.
    if (block.GetName() != U"Snapshot")
        return nullptr;
    auto snapshot = std::make_unique<Snapshot>(project);
    // As for old records, cameras come from their records. The playback rate isn't read from these
    // blocks either and stays 25.
    snapshot->useCameraRecords = true;
    ReadProperty(context, block, U"Name", snapshot->name);
    if (const BlockTree* const picture = block.FindChild(U"Thumbnail"))
        snapshot->thumbnail.Store(Image::Deserialize(context, *picture, U"Thumbnail"));
    block.GetValue(context, U"Duration", snapshot->duration);
    for (const BlockTree* const child : block.GetChildren()) {
        if (child->GetName() == U"Frame")
            Read(context, *child, snapshot->frames.emplace_back());
    }
    // The only check for all the reads above; after a failure the partly filled snapshot is
    // destroyed here.
    return context.IsFailed() ? nullptr : std::move(snapshot);
}

} // namespace Model::Base
