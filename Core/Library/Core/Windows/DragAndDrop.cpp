/*
 * Runs one drag by sending messages to whichever of the program's windows is under the pointer.
 * Start takes focus and capture, Track asks the window below for an effect and shows it as the
 * cursor, and Finish or Cancel closes the drag through End. source_ tells whether the drag runs:
 * while it is null, Track, Finish and Cancel do nothing. The last answer stays in effect_ and
 * decides in Finish whether there is a drop.
 */
#include "Core/Windows/DragAndDrop.h"

#include "Core/Imaging/Image.h"
#include "Core/Imaging/Resample.h"
#include "Core/Windows/Window.h"
#include "Platform/Windows/Window.h"

#include <map>

namespace Core::Windows {

namespace Native = Platform::Windows;

namespace {

/// With the hot spot that it has at its full size.
struct CursorItem {
    const char* name;
    Platform::Drawing::Point hotSpot;
};

constexpr int CursorSide = 32; ///< at 96 DPI

CursorItem FindCursorItem(int32_t effect) {
    switch (effect) {
    case DropEffect::AcceptOnce:
    case DropEffect::Accept:
        return {"Images/DragAccept.png", {0, 0}};
    case DropEffect::AcceptSecondOnce:
    case DropEffect::AcceptSecond:
        return {"Images/DragAcceptSecond.png", {0, 0}};
    default:
        return {"Images/DragRefuse.png", {31, 31}};
    }
}

std::shared_ptr<const Native::CursorPicture> MakePicture(const CursorItem& item, int side) {
    const auto image = Imaging::Image::LoadFromPack(item.name);
    if (!image)
        return nullptr;
    const int width = static_cast<int>(image->GetWidth());
    auto picture = std::make_shared<Native::CursorPicture>();
    picture->size = {side, side};
    // The hot spot scales with the picture: 31 in a picture 32 wide becomes 31 * 48 / 32 = 46 at a
    // side of 48.
    picture->hotSpot = {item.hotSpot.x * side / width, item.hotSpot.y * side / width};
    picture->pixels.resize(static_cast<size_t>(side) * static_cast<size_t>(side));
    Imaging::ResampleBgra(image->GetPixels().data(), image->GetWidth(), image->GetHeight(),
                          picture->pixels.data(), static_cast<uint32_t>(side), static_cast<uint32_t>(side));
    return picture;
}

/// Made once for each size. The arrow where there is no picture.
Native::Cursor GetCursor(int32_t effect, int dpi) {
    static std::map<std::pair<std::string, int>, std::shared_ptr<const Native::CursorPicture>> pictures;
    const CursorItem item = FindCursorItem(effect);
    // A picture that failed to load stays null in the map, so the next call tries again.
    auto& picture = pictures[{item.name, dpi}];
    if (!picture)
        picture = MakePicture(item, Theme::Scale(CursorSide, dpi));
    return picture ? Native::Cursor{Native::Cursor::Kind::Picture, picture} : Native::Cursor();
}

} // namespace

void DragAndDrop::Start(const WindowHandle& source) {
    source_ = source;
    // The source counts as the window asked last, but effect_ begins as Refuse, which isn't
    // settled, so Track still asks it.
    target_ = source;
    Native::SetFocus(source.GetHandle());
    Native::SetCapture(source.GetHandle());
    ShowCursor();
}

void DragAndDrop::Track() {
    if (source_.IsNull())
        return;
    const int32_t effect = AskUnderPointer();
    // A target may end the drag while it answers. End has then reset the cursor, which must stay
    // so.
    if (effect == effect_ || source_.IsNull())
        return;
    effect_ = effect;
    ShowCursor();
}

void DragAndDrop::Finish() {
    if (source_.IsNull())
        return;
    Native::ReleaseCapture();
    if (IsAccepted()) {
        SendToTarget(PrivateMessage::Drop);
        target_.SetFocus();
        if (handler_)
            handler_->OnDropped(*this);
    }
    End();
}

void DragAndDrop::Cancel() {
    if (!source_.IsNull())
        End();
}

// With source_ cleared first, calls of Track, Finish or Cancel from the handler do nothing. The
// target gets DragLeave after a drop, too, and only once the handler has returned.
void DragAndDrop::End() {
    source_ = {};
    if (handler_)
        handler_->OnDragEnded(*this);
    LeaveTarget();
    Native::SetCursor({});
}

/// The source has the capture, so it follows the pointer over all other windows.
int32_t DragAndDrop::AskUnderPointer() {
    const WindowHandle under = Native::GetWindowAt(Native::GetPointer());
    if (!under.Exists()) { // the desktop, or another program's
        LeaveTarget();
        return DropEffect::RefuseOnce;
    }
    // The "once" answers hold until the pointer is over another window. After Refuse, Accept and
    // AcceptSecond the target is asked at each call, so its answer can follow the point and the
    // modifiers.
    const bool isSettled =
        effect_ != DropEffect::Refuse && effect_ != DropEffect::Accept && effect_ != DropEffect::AcceptSecond;
    if (under == target_ && isSettled)
        return effect_;
    // The old target hears DragLeave before the new one gets its first DragOver.
    if (!(under == target_))
        LeaveTarget();
    target_ = under;
    return static_cast<int32_t>(SendToTarget(PrivateMessage::DragOver));
}

void DragAndDrop::ShowCursor() const {
    Native::SetCursor(GetCursor(effect_, static_cast<int>(source_.GetDpi())));
}

void DragAndDrop::LeaveTarget() {
    SendToTarget(PrivateMessage::DragLeave);
    target_ = {};
}

intptr_t DragAndDrop::SendToTarget(uint32_t code) {
    Message message;
    message.code = code;
    message.pointer = this;
    message.screen = Native::GetPointer();
    message.point = Native::ToClient(target_.GetHandle(), message.screen);
    message.modifiers = Native::GetModifiers();
    return Native::Send(target_.GetHandle(), std::move(message));
}

} // namespace Core::Windows
