/*
 * Keeps the screen saver away and hides a resting pointer. Update has to be called again and
 * again, since it has no timer of its own: it compares the clock with the times of the last
 * renewal and the last movement.
 */
#include "UI/Windows/QuietScreen.h"

#include "Core/Clock.h"
#include "Core/Phrases.h"
#include "Core/Types/String.h"
#include "Platform/Windows/Window.h"
#include "UI/Program.h"

namespace UI::Windows {

QuietScreen::QuietScreen(const Core::Windows::WindowHandle& view)
    : view_(view), hold_(Core::Types::String(ProductTitle).ToStdString(),
                         Core::GetPhrase(U"SimulatorView", U"Fullscreen").ToStdString()),
      renewedAt_(Core::GetMilliseconds()), movedAt_(renewedAt_), pointer_(Platform::Windows::GetPointer()) {}

QuietScreen::~QuietScreen() {
    // Gives the pointer back if the object ends while it is hidden.
    if (isHidden_)
        Platform::Windows::ShowPointer(view_.GetHandle());
}

void QuietScreen::Update() {
    constexpr uint32_t RenewalPeriod = 5000;
    constexpr uint32_t Rest = 3000;
    const uint32_t now = Core::GetMilliseconds();
    // Unsigned subtraction stays right when the counter wraps: from 4294967000 to 4704 are 5000
    // milliseconds.
    if (now - renewedAt_ >= RenewalPeriod) {
        renewedAt_ = now;
        hold_.Renew();
    }
    const Platform::Drawing::Point pointer = Platform::Windows::GetPointer();
    if (pointer != pointer_) {
        pointer_ = pointer;
        movedAt_ = now;
    }
    const bool isResting = now - movedAt_ >= Rest;
    // Hiding and showing are called on a change of state only, so they come in pairs.
    if (isResting == isHidden_)
        return;
    isHidden_ = isResting;
    if (isHidden_)
        Platform::Windows::HidePointer(view_.GetHandle());
    else
        Platform::Windows::ShowPointer(view_.GetHandle());
}

} // namespace UI::Windows
