/*
 * Renders a saved view as a picture of a listed size and writes it to the path that the caller
 * gave. Build fills the controls from the Choice stored in the project's UI settings.
 * PrepareConfirmation reads them back, lets RenderFile do the work, and stores the new Choice if
 * that succeeds. The end of the path steers the rest: whether there is a range box, which colour
 * mode is rendered and which encoder writes the file.
 */
#include "UI/Dialogs/RenderImageDialog.h"

#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Imaging/Exr.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageAVIF.h"
#include "Core/Imaging/Png.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/MessageBox.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Windows/WaitCursor.h"
#include "UI/Support/View/RenderProducer.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Imaging::PixelBuffer;
using Model::Base::UISettings;
using Support::RenderProducer;

namespace {

constexpr struct {
    uint32_t width;
    uint32_t height;
} Sizes[] = {{1280, 720}, {1920, 1080}, {2560, 1440}, {3840, 2160}};

// An index into Sizes, here 1920 x 1080, which is also what a Choice holds before anything is
// loaded.
constexpr int32_t DefaultSize = 1;

} // namespace

// Sets the members together at the end, once the whole record has been read. With no record, a
// short one or an unknown version, the old values stay.
void RenderImageDialog::Choice::Load(const UISettings& settings) {
    UISettings::Bytes bytes;
    if (!settings.GetData(Name, bytes))
        return;
    Core::IO::MemoryStreamReader reader(bytes);
    const auto version = reader.Read<uint32_t>();
    const auto storedWidth = reader.Read<uint32_t>();
    const auto storedHeight = reader.Read<uint32_t>();
    // The version is tested first because a version 1 record has nothing left to read here; for it
    // the range is simply false.
    const bool storedRange = version == 2 && reader.Read<uint32_t>() != 0;
    if (reader.IsFailed() || version < 1 || version > 2)
        return;
    width = storedWidth;
    height = storedHeight;
    hasHighRange = storedRange;
}

void RenderImageDialog::Choice::Save(UISettings& settings) const {
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // Writes version 2, whatever version was loaded: four numbers, 16 bytes, in the order in which
    // Load reads them.
    for (const uint32_t value : {2u, width, height, uint32_t{hasHighRange}})
        writer.Write<uint32_t>(value);
    settings.SetData(Name, bytes);
}

void RenderImageDialog::Run(const WindowHandle& owner, const Application::Configuration& configuration,
                            Gx::RenderResources& resources, Model::Base::SimulatorView& view,
                            const String& path) {
    Form::Run(std::make_unique<RenderImageDialog>(configuration, resources, view, path), owner,
              GetPhrase(U"RenderImageDialog", U"Title"), WindowFlags::CentreOnCursor, {300, 200});
}

void RenderImageDialog::Build(FormGroup& column) {
    Choice last;
    last.Load(view_.GetProject()->uiSettings);
    column.AddLabelled(GetPhrase(U"RenderImageDialog", U"FileName")).AddReadOnlyText(path_);

    size_ = column.AddLabelled(GetPhrase(U"RenderImageDialog", U"Resolution")).AddComboBox();
    size_->SelectItem(DefaultSize);
    for (const auto& [width, height] : Sizes) {
        const auto* const item = size_->AddItem(std::make_unique<Core::Windows::Controls::ComboBoxItem>(
            Core::Types::Format(U"{0} x {1}", width, height)));
        // The stored choice is a size and not an index, so it still fits if Sizes gets new
        // entries. For example, 2560 x 1440 selects the third item; a size that isn't in the list
        // selects nothing here.
        if (width == last.width && height == last.height)
            size_->SelectItem(item->GetIndex());
    }

    // For other files range_ stays null, which PrepareConfirmation and RenderFile test before they
    // use it.
    if (HasEnd(U"png")) {
        range_ = column.AddLabelled(GetPhrase(U"RenderImageDialog", U"Format")).AddComboBox();
        for (const String& range : {String(U"SDR, Rec. 709 primaries, sRGB transfer"),
                                    String(U"HDR, Rec. 2100 primaries, PQ transfer")})
            range_->AddItem(std::make_unique<Core::Windows::Controls::ComboBoxItem>(range));
        // False and true become the indices 0 and 1, so SDR has to be the first item.
        // PrepareConfirmation compares with 1 in the same way.
        range_->SelectItem(last.hasHighRange);
    }
    column.AddButtons(GetPhrase(U"RenderImageDialog", U"Render"));
}

// The path is put in lower case before the comparison, so `end` must be in lower case too.
// "View.EXR" then ends with ".exr".
bool RenderImageDialog::HasEnd(std::u32string_view end) const {
    return path_.ToLower().GetView().ends_with(end);
}

bool RenderImageDialog::PrepareConfirmation() {
    UISettings& settings = view_.GetProject()->uiSettings;
    Choice choice;
    // Loaded again so that a picture without a range box, such as an EXR file, doesn't overwrite
    // the range last picked for a PNG file.
    choice.Load(settings);
    // The items were added in the order of Sizes, so the index of the selected one is valid for
    // the table as well.
    const auto& [width, height] = Sizes[size_->GetSelectedItem()->GetIndex()];
    choice.width = width;
    choice.height = height;
    if (range_)
        choice.hasHighRange = range_->GetSelectedItem()->GetIndex() == 1;
    // Saved after success only; a size that couldn't be rendered or written isn't offered the next
    // time.
    if (Work(GetPhrase(U"RenderImageDialog", U"Rendering"), [&] { return RenderFile(choice); })) {
        choice.Save(settings);
        return true;
    }
    Core::Windows::ShowMessageBox(*this, GetPhrase(U"RenderImageDialog", U"ResourceError"),
                                  GetPhrase(U"RenderImageDialog", U"Title"), Core::Windows::AnswerOk,
                                  Core::Windows::MessageIcon::Error);
    return false;
}

bool RenderImageDialog::RenderFile(const Choice& choice) const {
    using ColorMode = RenderProducer::ColorMode;
    const bool isAvif = HasEnd(U".avif");
    const bool isExr = HasEnd(U".exr");
    // The choice may carry a high range from an earlier PNG file, so it counts only if this dialog
    // has the box. AVIF files have a high range in any case.
    const bool hasHighRange = isAvif || (range_ && choice.hasHighRange);
    const ColorMode mode = isExr          ? ColorMode::Linear
                           : hasHighRange ? ColorMode::HighRange
                                          : ColorMode::Standard;
    const Platform::Windows::WaitCursor cursor;
    const auto [width, height] = std::pair(choice.width, choice.height);
    PixelBuffer pixels = RenderProducer(resources_).Render(configuration_, view_, width, height, mode);
    if (!pixels)
        return false;
    // The linear pixels go to the EXR encoder together with the white value that is worked out
    // from them and the view's camera, so that step comes first.
    if (isExr) {
        const float white = RenderProducer::ScaleToWhite(pixels, *view_.camera.Get());
        return Core::Imaging::EncodeExr(path_, width, height, pixels, white);
    }
    // Standard pictures have eight bits per channel. If no image can be created, that is reported
    // like a failed save.
    if (!hasHighRange) {
        const Ref<Core::Imaging::Image> image =
            Core::Imaging::Image::Create({}, width, height, Core::Imaging::Alpha::Opaque,
                                         Core::Imaging::PixelFormat::Bgra8, std::move(pixels));
        return image && image->SaveToFile(path_);
    }
    // Encoded in memory first, so when the encoder fails, the file at the path isn't touched.
    Core::Imaging::ImageData::Bytes bytes;
    const bool isEncoded = isAvif ? Core::Imaging::ImageAVIF::Encode(width, height, std::move(pixels), bytes)
                                  : Core::Imaging::EncodePng16(width, height, pixels, bytes);
    return isEncoded && Core::IO::File::Rewrite(path_, [&](Core::IO::File& file) {
               return file.Write(bytes.GetData(), bytes.GetCount());
           });
}

} // namespace UI::Dialogs
