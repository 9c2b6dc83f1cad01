/*
 * Shows sample message boxes: Fill makes a button for each that prints the answer, and Pose brings
 * them all up at once for a picture. For that, OpenFrom nests the boxes, and shoot runs inside the
 * innermost one.
 */
#include "Gallery/Page.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/MessageBox.h"

#include <cstdio>

namespace Gallery {

using namespace Platform;
using namespace Platform::Windows;

namespace {

struct Sample {
    const char* name;
    MessageBoxRequest request;
};

std::vector<Sample> Samples() {
    return {
        {"Information", {0, "The project has been saved.", "Saved", AnswerOk, MessageIcon::Information}},
        {"Question",
         {0, "'Opening night' exists already. Do you want to replace it?", "Replace", AnswerYes | AnswerNo,
          MessageIcon::Question, AnswerNo}},
        {"Warning",
         {0, "The project has changed.\nDo you want to save it before it is closed?", "Close project",
          AnswerYes | AnswerNo | AnswerCancel, MessageIcon::Warning}},
        {"Error",
         {0,
          "The file can't be opened: it was written by a newer version, or a part of it is damaged. Nothing "
          "in the open project has changed, and the file itself stays as it is.",
          "Open", AnswerOk, MessageIcon::Error}},
        {"Plain", {0, "A short text.", "No icon"}},
    };
}

void Fill(Handle page) {
    int top = 12;
    for (const Sample& sample : Samples()) {
        AddButton(page, sample.name, {12, top, 152, top + 25}, [=] {
            // The button holds its own copy of the sample, since the vector from Samples is gone
            // by the time of a click.
            MessageBoxRequest request = sample.request;
            request.owner = page;
            std::printf("answered %u\n", ShowMessageBox(request));
            std::fflush(stdout);
        });
        // Buttons of 25 with gaps of 8. Five of them end at 12 + 4 * 33 + 25 = 169, which leaves
        // 12 of the page's height of 181.
        top += 33;
    }
}

/// Each box runs a loop; the next one is opened from inside it, and moved below.
void OpenFrom(size_t index, int top, const std::function<void()>& shoot) {
    const std::vector<Sample> samples = Samples();
    const Handle helper = GetTopLevels().front();
    // Has to be queued first, as ShowMessageBox below returns only when its box is closed.
    PostCall(helper, [=] {
        // Takes the last top-level window for the new box, so no other may be opened in between.
        const Handle box = GetTopLevels().back();
        const Drawing::Rect place = GetPlace(box);
        SetPlace(box, Drawing::Rect::At({0, top}, place.Size()));
        if (index + 1 < samples.size())
            OpenFrom(index + 1, top + place.Height() + Drawing::Theme::Scale(12, GetDpi(box)), shoot);
        else
            shoot();
    });
    ShowMessageBox(samples[index].request);
}

void Pose(const std::function<void()>& shoot) {
    OpenFrom(0, 0, shoot);
}

const AddPage boxes{{"message boxes", {164, 181}, Fill, Pose}};

} // namespace

} // namespace Gallery
