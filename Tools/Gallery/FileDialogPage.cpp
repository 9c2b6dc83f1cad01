#include "Core/Process.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Window.h"
#include "Gallery/Page.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

namespace Gallery {

using namespace Core::Windows;
using namespace Core::Windows::Dialogs;
using Core::Types::String;

namespace {

void Note(bool isChosen, const String& path, uint32_t format) {
    std::printf("%s %s %u\n", isChosen ? "chosen" : "cancelled", path.ToStdString().c_str(), format);
    std::fflush(stdout);
}

void Open(const WindowHandle& owner, String path) {
    const bool isChosen = FileRequest::RequestOpenFile(owner, U"Open project",
                                                       U"Projects (*.tvp)#*.tvp#All files (*.*)#*.*#", &path);
    Note(isChosen, path, 0);
}

void Save(const WindowHandle& owner, String path) {
    uint32_t format = 0;
    const bool isChosen = FileRequest::RequestSaveFile(
        owner, U"Save picture", U"Format:", {{U"JPEG picture", U"*.jpg;*.jpeg"}, {U"PNG picture", U"*.png"}},
        &path, &format);
    Note(isChosen, path, format);
}

void Fill(Handle page) {
    AddButton(page, "Open", {12, 12, 92, 37}, [=] { Open(page, nullptr); });
    AddButton(page, "Save", {98, 12, 178, 37}, [=] { Save(page, nullptr); });
}

/// A folder like one of a show.
std::string MakeSamples() {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "Opening night";
    for (const char* const name : {"Pictures", "Plots", "Sound"})
        std::filesystem::create_directories(folder / name);
    int size = 700;
    for (const char* const name : {"Act 1.tvp", "Act 2.tvp", "Act 10.tvp", "Encore.tvp", "Front.jpg",
                                   "From the balcony, with the house lights at half.jpg"}) {
        std::ofstream(folder / name) << std::string(static_cast<size_t>(size), ' ');
        size *= 7;
    }
    return folder;
}

/// Modal windows run frames, and the next one is opened from inside.
void Pose(const std::function<void()>& shoot) {
    const String folder = String::FromUtf8(MakeSamples());
    static Core::Process process;
    static WindowHandle first;
    process.SetFrameHandler([=] {
        const WindowHandle dialog = Platform::Windows::GetTopLevels().back();
        const Vector2i size{dialog.GetRectangle().GetWidth(), dialog.GetRectangle().GetHeight()};
        if (first.IsNull()) {
            first = dialog;
            dialog.Move({}, size);
            Save({}, folder + U"/Front");
        } else {
            dialog.Move({0, size.y + 12}, size);
            shoot();
        }
    });
    Open({}, folder);
}

const AddPage dialogs{{"file dialogs", {190, 49}, Fill, Pose}};

} // namespace

} // namespace Gallery
