#include "Model/Base/Universes/MediaPlayer.h"

#include "Core/IO/File.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <utility>

namespace Model::Base {

using Core::IO::File;
using Core::Types::String;

namespace {

namespace Since {
constexpr uint32_t ILDAFrameRate = 2022000011;
constexpr uint32_t Mode = 2024000010;
} // namespace Since

struct Resolution {
    uint32_t code;
    uint32_t width;
    uint32_t height;
};

Resolution GetResolution(uint32_t code) {
    static constexpr Resolution Resolutions[] = {
        {0, 320, 256},   {1, 320, 240},    {2, 320, 213},   {3, 320, 200},    {4, 320, 180},
        {5, 512, 270},   {10, 640, 480},   {11, 1024, 768}, {12, 1600, 1200}, {31, 640, 400},
        {32, 1280, 800}, {33, 1920, 1200}, {41, 640, 360},  {42, 1280, 720},  {43, 1920, 1080},
        {51, 1024, 540}, {52, 2048, 1080},
    };
    const auto* const found = std::ranges::find(Resolutions, code, &Resolution::code);
    return found == std::end(Resolutions) ? Resolution{code, 0, 0} : *found;
}

/// Where the file may be: playlists come from other computers, too.
std::vector<String> GetPlaces(const String& path, const Project& project) {
    if (path.IsNullOrEmpty())
        return {};
    std::vector<String> places{path};
    const auto addFolder = [&places, name = File::GetNamePart(path)](const String& folder) {
        places.push_back(folder.IsNull() ? name : Core::Types::Format(U"{0}/{1}", folder, name));
    };
    if (project.file)
        addFolder(File::GetDirectoryPart(project.file->GetPath()));
    if (Core::Process* const program = Core::Process::GetCurrent())
        addFolder(program->GetApplicationDirectory());
    return places;
}

void ListFields(const auto& fields) {
    fields(&MediaPlayer::name, &MediaPlayer::outputResolution);
    fields.Since(Since::ILDAFrameRate, &MediaPlayer::ildaFrameRate);
    fields.Since(Since::Mode, &MediaPlayer::mode);
}

} // namespace

// Playing

void MediaPlayer::SelectEntry(uint32_t index) {
    if (std::exchange(entry_, index) != index)
        OpenEntry();
}

void MediaPlayer::OpenEntry() {
    if (!video_)
        return;
    const PlaylistEntry* const entry = playlist.At(entry_);
    video_->SetFile(entry ? GetPlaces(entry->path.Get(), *GetProject()) : std::vector<String>());
}

void MediaPlayer::TakeLevels() {
    DmxUniverse* const universe = patch.universe.Get();
    if (!universe)
        return;
    if (GetProject()->IsLoading()) // Nobody knows yet where its files are.
        return universe->RepeatOutput();
    const DmxUniverse::Levels levels = patch.GetLevels();
    const uint8_t level = mode.Get() == Mode::Legacy ? levels[1] / 32 : levels[1];
    const bool isNew = std::exchange(entryLevel_, level) != level || !HasEntry();
    if (isNew && level != 255 && level < playlist.GetCount())
        SelectEntry(level);
    const auto command = static_cast<Command>(std::min<uint8_t>(levels[0] / 8, 4));
    if (std::exchange(command_, command) != command && video_)
        Follow(command);
}

void MediaPlayer::Follow(Command command) {
    switch (command) {
    case Command::Pause:
        return video_->Pause();
    case Command::Play:
        return video_->Play();
    case Command::Restart:
        video_->Play();
        return video_->Restart();
    case Command::Stop:
        video_->Pause();
        return video_->Restart();
    case Command::None:
        return;
    }
}

// Channels

Core::Types::Uuid MediaPlayer::GetModeIdentifier() const {
    return Core::Types::Uuid("511e08f7-6d86-46c3-ae06-c82674cd58c0");
}

std::vector<UniversePatchable::Channel> MediaPlayer::GetChannels() const {
    return {{U"Control"}, {U"Playlist Index"}};
}

// Notifications

void MediaPlayer::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    ProjectItem::Attach(owner, byUndo, reparentOnly);
    if (reparentOnly)
        return;
    const Resolution size = GetResolution(outputResolution.Get());
    video_ =
        RealTime::Video::Create({GetIdentity(), name.Get(), size.width, size.height, ildaFrameRate.Get()});
    SetRegisteredUniverse(patch.universe.Get(), {.byUndo = byUndo});
    TakeLevels();
}

void MediaPlayer::Detach(bool byUndo) {
    SetRegisteredUniverse(nullptr, {.byUndo = byUndo});
    ProjectItem::Detach(byUndo);
    video_ = nullptr;
}

void MediaPlayer::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && (propertyId == PatchId || propertyId == NameId))
        SetRegisteredUniverse(patch.universe.Get(), flags);
    if (IsAttached() && propertyId == PatchId)
        TakeLevels();
    if (video_)
        ChangeVideo(propertyId);
    ProjectItem::PropertyChanged(propertyId, flags);
}

void MediaPlayer::ChangeVideo(uint32_t propertyId) {
    const Resolution size = GetResolution(outputResolution.Get());
    switch (propertyId) {
    case NameId:
        return video_->SetName(name.Get());
    case OutputResolutionId:
        return video_->SetSize(size.width, size.height);
    case ILDAFrameRateId:
        return video_->SetLaserFrameRate(ildaFrameRate.Get());
    }
}

void MediaPlayer::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    if (propertyId == PlaylistEntry::PathId && &child == playlist.At(entry_))
        OpenEntry();
    ProjectItem::ChildItemPropertyChanged(child, propertyId, flags);
}

void MediaPlayer::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                ChangeFlags flags) {
    ProjectItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (IsAttached() && (propertyId == DmxUniverse::OutputMixed || propertyId == DmxUniverse::OutputReceived))
        TakeLevels();
}

// Records

String MediaPlayer::GetPlaylistText() const {
    String text = U"";
    for (const PlaylistEntry* const entry : playlist) {
        if (!text.IsNullOrEmpty())
            text.Append(U"|");
        text.Append(entry->path.Get());
    }
    return text;
}

void MediaPlayer::AddToPlaylist(const String& text) {
    for (const String& path : text.Split(U"|", false, false)) {
        if (!path.IsNullOrEmpty())
            playlist.AppendWithoutUndo(std::make_unique<PlaylistEntry>(GetProject(), path));
    }
}

void MediaPlayer::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    patch.Serialize(writer);
    ListFields(WriteFields(context, writer, *this));
    writer.WriteString(GetPlaylistText());
}

std::unique_ptr<MediaPlayer> MediaPlayer::Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project* project) {
    auto player = std::make_unique<MediaPlayer>(project);
    player->mode.Store(Mode::Legacy);
    player->patch.Deserialize(reader);
    ListFields(ReadFields(context, reader, *player));
    player->AddToPlaylist(reader.ReadString());
    return CompleteRecord(context, reader, std::move(player));
}

std::unique_ptr<MediaPlayer> MediaPlayer::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                               const Core::IO::BlockTree& block,
                                                               Project* project) {
    if (block.GetName() != U"VideoPlayer")
        return nullptr;
    auto player = std::make_unique<MediaPlayer>(project);
    player->mode.Store(Mode::Legacy);
    player->patch.ReadFromBlock(context, block);
    ReadProperty(context, block, U"Name", player->name);
    ReadProperty(context, block, U"OutputResolution", player->outputResolution);
    String paths;
    block.GetString(context, U"Playlist", paths);
    player->AddToPlaylist(paths);
    return context.IsFailed() ? nullptr : std::move(player);
}

} // namespace Model::Base
