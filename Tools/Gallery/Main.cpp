// Shows the program's windows and controls to its developers.
//
//   Gallery                                        a window with all pages, where everything works
//   Gallery --page NAME                            begins with that page
//   Gallery --page NAME --picture FILE [--dpi N]   paints the page into a PNG, without a display

#include "Application/Options/Translator.h"
#include "Assets/Pack.h"
#include "Core/Phrases.h"
#include "Core/Resource.h"
#include "Gallery/Browser.h"
#include "Gallery/DrawnPage.h"
#include "Gallery/Faults.h"
#include "Gallery/Page.h"
#include "Platform/Drawing/Fonts.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/MemoryDisplay.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include <cairo.h>

using namespace Gallery;
using namespace Platform;
using Core::Types::String;
using Drawing::Theme::Scale;
using Windows::WindowRequest;

namespace {

// Without a page, main takes the first by name; without a picture, it opens the browser instead of
// painting.
struct Options {
    std::string page;
    std::string picture;
    int dpi = 96;
};

// Reads names and values in pairs. A name without a value or an unknown name gives false; of two
// equal names the later one counts.
bool Read(int count, char** arguments, Options& options) {
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (++i == count)
            return false;
        // A dpi that is no number becomes 0 in atoi, and the clamp makes that 48.
        if (name == "--page")
            options.page = arguments[i];
        else if (name == "--picture")
            options.picture = arguments[i];
        else if (name == "--dpi")
            options.dpi = std::clamp(std::atoi(arguments[i]), 48, 480);
        else
            return false;
    }
    return true;
}

// The result points into Pages(), so the list must not be sorted or extended while it is in use.
// It is null for an unknown name.
const Page* FindPage(const std::string& name) {
    const auto found = std::ranges::find(Pages(), name, &Page::name);
    return found == Pages().end() ? nullptr : &*found;
}

void LoadTexts() {
    // Without the pack, the program goes on, but with no phrase source and no fonts set here.
    if (!Core::Resource::Initialize(Assets::Pack()))
        return;
    // Static, because the phrase source uses it long after this function has returned.
    static const auto translator = Application::Translator::Create();
    Core::SetPhraseSource(
        [](const String& section, const String& key) { return translator->GetPhrase(section, key); });
    const auto* regular = Core::Resource::Find("Fonts/NotoSans-Regular.ttf");
    const auto* bold = Core::Resource::Find("Fonts/NotoSans-Bold.ttf");
    // Set only as a pair; if one is missing, the fonts stay as they were.
    if (regular && bold)
        Drawing::SetFonts(regular->Bytes(), bold->Bytes());
}

/// What is shown on the screen, without the empty part.
bool WritePicture(const Windows::MemoryDisplay& display, const std::string& file) {
    // Needs its own pixels: the loop writes to them, and the cairo surface reads them in place
    // until it is destroyed.
    std::vector<uint32_t> screen = display.Screen();
    const Drawing::Size size = display.ScreenSize();
    Drawing::Size used;
    for (size_t i = 0; i < screen.size(); ++i) {
        const int x = static_cast<int>(i) % size.width;
        const int y = static_cast<int>(i) / size.width;
        // A pixel of 0 counts as unpainted: it gets the opaque workspace colour and doesn't extend
        // the used part. If the last painted pixel is at (399, 279), the picture is 400 by 280.
        if (screen[i])
            used = {std::max(used.width, x + 1), std::max(used.height, y + 1)};
        else
            screen[i] = 0xFF000000 | Drawing::Theme::Workspace;
    }
    // Cuts the picture without copying: width and height are those of the used part, while the
    // stride stays that of the full screen, 16,000 bytes for 4000 pixels.
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(screen.data()),
                                            CAIRO_FORMAT_ARGB32, used.width, used.height, size.width * 4);
    const bool isWritten = cairo_surface_write_to_png(surface, file.c_str()) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isWritten;
}

// Fills the window but leaves showing it to the caller or to the page's pose.
Handle OpenPage(const Page& page, int dpi) {
    WindowRequest request;
    request.positioned = true;
    request.size = {Scale(page.size.width, dpi), Scale(page.size.height, dpi)};
    request.program = RunButtons;
    const Handle window = Windows::Create(request);
    page.fill(window);
    return window;
}

int Paint(const Page& page, const Options& options) {
    auto made = std::make_unique<Windows::MemoryDisplay>(options.dpi, Drawing::Size{4000, 4000});
    // Moving the pointer into Start doesn't move the display itself, so this reference still leads
    // to it when shoot reads the screen.
    const Windows::MemoryDisplay& display = *made;
    Windows::Start(std::move(made));
    bool isWritten = false;
    // Ends the process and never returns. The code is 0 only if the picture was written and no
    // fault was found, so a script can rely on it alone.
    const auto shoot = [&] {
        Drain();
        isWritten = WritePicture(display, options.picture);
        const std::vector<std::string> faults = FindFaults();
        for (const std::string& fault : faults)
            std::fprintf(stderr, "%s\n", fault.c_str());
        std::_Exit(isWritten && faults.empty() ? 0 : 1); // loops of boxes and menus may still run
    };
    const Handle window = OpenPage(page, options.dpi);
    // A pose shows the window itself and calls shoot when everything is in place.
    if (page.pose) {
        page.pose(shoot);
    } else {
        Windows::Show(window, true);
        shoot();
    }
    // Reached only if a pose came back without calling shoot, so there is no picture.
    return 1;
}

// These pages draw their picture without a window. A picture that is missing and one that can't be
// saved both give 1.
int PaintDrawn(const Page& page, const Options& options) {
    Windows::Start(std::make_unique<Windows::MemoryDisplay>(options.dpi));
    const auto picture = DrawPage(page, options.dpi);
    return picture && picture->SaveToFile(String::FromUtf8(options.picture)) ? 0 : 1;
}

} // namespace

int main(int count, char** arguments) {
    Options options;
    if (!Read(count, arguments, options)) {
        std::fprintf(stderr, "Gallery [--page NAME] [--picture FILE [--dpi N]]\n");
        return 2;
    }
    // Pages from different files are set up in no fixed order, so sorting also settles which is
    // the first. It has to come before the pointer below is taken.
    std::ranges::sort(Pages(), {}, &Page::name);
    const Page* page = options.page.empty() ? &Pages().front() : FindPage(options.page);
    if (!page) {
        std::fprintf(stderr, "There is no page '%s'. Pages:\n", options.page.c_str());
        for (const Page& known : Pages())
            std::fprintf(stderr, "  %s%s\n", known.name.c_str(), known.draw ? " (drawn)" : "");
        // Wrong arguments give 2, a failed picture gives 1.
        return 2;
    }
    // Comes before any page is built, so phrases and fonts are there for its controls.
    LoadTexts();
    if (!options.picture.empty())
        return page->draw ? PaintDrawn(*page, options) : Paint(*page, options);
    return Browse(*page);
}
