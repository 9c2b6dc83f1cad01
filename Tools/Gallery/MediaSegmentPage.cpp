/*
 * Registers a page that runs the media segment dialog and, when Run returns true, prints the
 * offset and scale left in the segment.
 */
#include "Gallery/FormPage.h"
#include "UI/Dialogs/MediaSegmentDialog.h"

#include <cstdio>

namespace Gallery {
namespace {

/// It has last time's answer.
void Open(const Core::Windows::WindowHandle& owner) {
    // Static, so these starting values count only for the first opening.
    static UI::Dialogs::MediaSegment segment{{1920, 1080}, {-1, -1}, {2, 2}};
    if (!UI::Dialogs::MediaSegmentDialog::Run(owner, segment))
        return;
    std::printf("offset %g, %g, scale %g, %g\n", static_cast<double>(segment.offset.x),
                static_cast<double>(segment.offset.y), static_cast<double>(segment.scale.x),
                static_cast<double>(segment.scale.y));
    std::fflush(stdout);
}

const AddPage segment{MakeFormPage<&Open>("media segment")};

} // namespace
} // namespace Gallery
