/*
 * Makes still pictures of a simulator view. Save draws one into a file straight away, Render
 * passes the chosen path on to a dialog, and Take returns an image of limited size to other code.
 * Save and Take go the same way: they lock the frame, prepare a picture, adapt its state and have
 * Draw render it. Save and Render share AskForPath, which keeps the last file format of each in
 * the project's UI settings, and both hold the clock still from before the file dialog until they
 * return.
 */
#include "UI/Windows/SimulatorViewStills.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Imaging/Image.h"
#include "Core/Phrases.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/MessageBox.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Platform/Windows/WaitCursor.h"
#include "UI/Dialogs/RenderImageDialog.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Support/View/RenderProducer.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>
#include <cmath>

namespace UI::Windows {

using Core::GetPhrase;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Composite::Vector2i;
using Model::Base::UISettings;
namespace FileRequest = Core::Windows::Dialogs::FileRequest;

namespace {

/// The show stands still at the moment that the user has chosen.
class FrozenClock {
public:
    // Without a real-time manager there is no clock to stop, and both ends do nothing.
    FrozenClock() {
        if (manager_)
            manager_->FreezeClock();
    }
    ~FrozenClock() {
        if (manager_)
            manager_->ResumeClock();
    }
    // A copy would resume the clock a second time, and too early.
    FrozenClock(const FrozenClock&) = delete;
    FrozenClock& operator=(const FrozenClock&) = delete;

private:
    // Set before the constructor body runs and never changed, so the clock is resumed by the same
    // manager that froze it.
    Model::RealTime::RealTimeManager* const manager_ = Model::Base::GetServices().realTimeManager;
};

// Changes the state that it is given. Both callers hold the frame lock around preparing the
// picture and drawing it.
Ref<Image> Draw(SimulatorViewWindow& window, SimulatorViewWindow::Picture& picture) {
    picture.state.selection = false; // It is for the user alone.
    Core::Imaging::PixelBuffer pixels = Support::RenderProducer(window.GetResources())
                                            .Render(window.GetProject(), picture.state, picture.camera);
    // The image takes its size from the same state that was rendered, so the pixels and the
    // dimensions belong together.
    return Image::Create({}, static_cast<uint32_t>(picture.state.pixels.width),
                         static_cast<uint32_t>(picture.state.pixels.height), Core::Imaging::Alpha::Opaque,
                         Core::Imaging::PixelFormat::Bgra8, std::move(pixels));
}

/// Fine enough for A3.
void EnlargeForPaper(Gx::ViewState& state) {
    constexpr float Side = 4961;        // 420 mm with 300 pixels an inch
    constexpr float WidestLines = 3.9f; // Small windows would give fat ones.
    const auto [x, y, width, height] = state.pixels;
    // Makes the longer side 4961: 1920 by 1080 gives a factor of about 2.58 and becomes 4961 by
    // 2791. The 1 in the maximum prevents a division by zero for an empty view.
    const float factor = Side / static_cast<float>(std::max({width, height, 1}));
    // Larger pictures are left as they are; nothing is ever reduced here.
    if (factor <= 1)
        return;
    const auto enlarge = [factor](int32_t length) {
        return static_cast<int32_t>(std::lround(factor * static_cast<float>(length)));
    };
    state.pixels = state.unscaled = {x, y, enlarge(width), enlarge(height)};
    state.overlayScale *= factor;
    // Lines grow with the picture up to the limit, but never get thinner than they were. From a
    // scale of 1, a factor of 2.58 gives 2.58 and a factor of 6.2 gives 3.9, while a scale of 4.5
    // stays.
    state.lineScale = std::max(state.lineScale, std::min(factor * state.lineScale, WidestLines));
}

} // namespace

// Files

void SimulatorViewStills::LastFormats::Load(const UISettings& settings) {
    UISettings::Bytes bytes;
    if (!settings.GetData(Name, bytes))
        return;
    Core::IO::MemoryStreamReader reader(bytes);
    // Save puts 0 in front. With any other number, or without data, both formats keep their
    // present values.
    if (reader.Read<uint32_t>() != 0)
        return;
    // The order has to be that of Save, as nothing in the data tells the two strings apart.
    saved = reader.ReadString();
    rendered = reader.ReadString();
}

void SimulatorViewStills::LastFormats::Save(UISettings& settings) const {
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint32_t>(0);
    writer.WriteString(saved);
    writer.WriteString(rendered);
    settings.SetData(Name, bytes);
}

// The pointer to a member selects which of the two remembered formats is meant, so saving and
// rendering do not overwrite each other's choice. An empty result means that the user has
// cancelled.
SimulatorViewStills::String SimulatorViewStills::AskForPath(const String& title,
                                                            std::span<const Format> formats,
                                                            String LastFormats::*last) {
    UISettings& settings = window_.GetProject().uiSettings;
    LastFormats lastFormats;
    lastFormats.Load(settings);
    std::vector<FileRequest::FileFormat> choices;
    uint32_t chosen = 0;
    for (const Format& format : formats) {
        // The entry is not added yet, so the present size is its index. If no format matches, the
        // first one stays chosen.
        if (lastFormats.*last == format.extensions)
            chosen = static_cast<uint32_t>(choices.size());
        choices.emplace_back(GetPhrase(U"FileTypes", format.title), format.extensions);
    }
    String path;
    if (!FileRequest::RequestSaveFile(window_, GetPhrase(U"SimulatorView", title),
                                      GetPhrase(U"FileTypes", U"Format"), choices, &path, &chosen))
        return {};
    // The dialog may have changed the index. Settings are written only if the format differs, and
    // Load has filled in the other format too, so writing both loses nothing.
    if (!(lastFormats.*last == formats[chosen].extensions)) {
        lastFormats.*last = formats[chosen].extensions;
        lastFormats.Save(settings);
    }
    return path;
}

void SimulatorViewStills::Save() {
    const FrozenClock clock;
    const Format Formats[] = {{U"JPEGFiles", U"*.jpg;*.jpeg"}, {U"PNGFiles", U"*.png"}};
    const String path = AskForPath(U"SaveImageDialogTitle", Formats, &LastFormats::saved);
    if (path.IsNullOrEmpty())
        return;
    // Lives outside the block below, so that the lock is released and the wait cursor gone before
    // a message box waits for the user.
    bool isSaved = false;
    {
        const Platform::Windows::WaitCursor cursor;
        const Core::CriticalSectionGuard guard(window_.GetResources().frameLock);
        SimulatorViewWindow::Picture picture = window_.PreparePicture();
        picture.state.options = {.quality = Gx::RenderOptions::StillQuality, .adaptive = false};
        EnlargeForPaper(picture.state);
        const Ref<Image> image = Draw(window_, picture);
        // No image counts as a failure just like a file that could not be written.
        isSaved = image && image->SaveToFile(path);
    }
    if (!isSaved)
        Core::Windows::ShowMessageBox(window_, GetPhrase(U"RenderImageDialog", U"ResourceError"),
                                      GetPhrase(U"SimulatorView", U"SaveImageDialogTitle"),
                                      Core::Windows::AnswerOk, Core::Windows::MessageIcon::Error);
}

void SimulatorViewStills::Render() {
    const FrozenClock clock;
    const Format Formats[] = {{U"JPEGFiles", U"*.jpg;*.jpeg"},
                              {U"PNGFiles", U"*.png"},
                              {U"EXRFiles", U"*.exr"},
                              {U"AVIFFiles", U"*.avif"}};
    const String path = AskForPath(U"RenderImageDialogTitle", Formats, &LastFormats::rendered);
    // The clock stays frozen until the dialog's Run returns. No frame lock is taken here; the
    // dialog gets the resources instead.
    if (!path.IsNullOrEmpty())
        Dialogs::RenderImageDialog::Run(window_, window_.GetConfiguration(), window_.GetResources(),
                                        window_.GetView(), path);
}

// For others

Vector2i SimulatorViewStills::FitSize(Vector2i wanted, Vector2i view) {
    // The limit is the view, but at least 960 by 540, and one divisor for both sides keeps the
    // proportions. Wanting 1920 by 1080 in a view of 800 by 600 gives max(1, 2, 1.8) = 2 and so
    // 960 by 540. The 1 prevents enlarging.
    const double excess = std::max({1.0, static_cast<double>(wanted.x) / std::max(view.x, 960),
                                    static_cast<double>(wanted.y) / std::max(view.y, 540)});
    return {static_cast<int32_t>(wanted.x / excess), static_cast<int32_t>(wanted.y / excess)};
}

Ref<Image> SimulatorViewStills::Take(Vector2i size) {
    // Extreme proportions can round a side down to 0: 4000 by 1 in a small view becomes 960 by 0.
    // Such sizes, and views that do not show the live type, give null before anything is locked,
    // so callers must expect it.
    const auto [width, height] = FitSize(size, window_.GetClientSize());
    if (window_.GetView().GetShownType() != Model::Base::SimulatorView::Types::Live || width <= 0 ||
        height <= 0)
        return nullptr;
    const Core::CriticalSectionGuard guard(window_.GetResources().frameLock);
    SimulatorViewWindow::Picture picture = window_.PreparePicture();
    Gx::ViewState& state = picture.state;
    // The picture gets its own size in place of the window's, so the line and overlay scales have
    // to be set afresh to suit it.
    state.pixels = state.unscaled = {0, 0, width, height};
    state.lineScale = 1;
    state.overlayScale = Gx::GetOverlayScale(height);
    state.options.adaptive = false;
    state.fixtureInformation = state.widgets = state.grid = false;
    return Draw(window_, picture);
}

} // namespace UI::Windows
