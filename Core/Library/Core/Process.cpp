#include "Core/Process.h"

#include "Core/Cryptography/Sha1.h"
#include "Core/IO/Directory.h"
#include "Core/IO/File.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Folders.h"
#include "Platform/Machine.h"

namespace Core {
namespace {

using Types::String;

Process* current = nullptr;

String FromPath(const std::string& path) {
    return path.empty() ? String() : String::FromUtf8(path);
}

} // namespace

Process::Process() {
    if (!current)
        current = this;
}

Process::~Process() {
    if (current == this)
        current = nullptr;
}

Process* Process::GetCurrent() {
    return current;
}

void Process::Start(int, String) {}
void Process::Activate() {}
void Process::OpenFile(String) {}
void Process::Close() {}
void Process::Exit() {}

String Process::GetApplicationDirectory() {
    if (applicationDirectory_.IsNull())
        applicationDirectory_ = IO::File::GetDirectoryPart(GetExecutablePath());
    return applicationDirectory_;
}

String Process::GetExecutablePath() {
    return FromPath(Platform::GetExecutablePath());
}

String Process::GetUserProfileDirectory() {
    return FromPath(Platform::GetHomeFolder());
}

String Process::GetUserDataFolder(const String& subPath, bool create) {
    const String folder = FromPath(Platform::GetConfigurationFolder());
    if (folder.IsNull())
        return {};
    const String path = Types::Format(U"{0}/{1}", folder, subPath);
    if (create && !IO::Directory::Exists(path) && !IO::Directory::Create(path))
        return {};
    return path;
}

uint32_t Process::GetSystemVolumeSerialNumber() {
    std::string id = Platform::GetMachineId();
    if (id.empty()) // Small systems and containers may have none.
        id = Platform::GetComputerName();
    if (id.empty())
        return 0;
    const std::string text = "Trelvan computer " + id;
    const auto digest =
        Cryptography::ComputeSha1({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    return static_cast<uint32_t>(digest[0]) << 24 | digest[1] << 16 | digest[2] << 8 | digest[3];
}

} // namespace Core
