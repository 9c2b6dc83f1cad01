/*
 * Exchanges text with other programs through the CLIPBOARD selection, for which X stores nothing
 * itself: the owner hands the data out on request. Write claims the selection and keeps the text;
 * Handle must then be given the events, since requests are answered from there through Answer and
 * Offer. A long text goes out in parts, each sent when the receiver has deleted the one before.
 * Read goes the other way and blocks, picking its events out of the queue itself.
 */
#include "Platform/Windows/X11Clipboard.h"

#include "Platform/Clock.h"

#include <algorithm>

#include <poll.h>

namespace Platform::Windows {

namespace {

// In bytes, and a limit for reading; Write takes longer texts too.
constexpr size_t LongestText = 16 << 20;
constexpr size_t PartSize = 64 << 10;
constexpr size_t MostTransfers = 16;
// For a whole Read with all its parts, not for each part.
constexpr uint64_t Patience = 1000; // ms

constexpr const char* ReceivedText = "CLIPBOARD_TEXT"; ///< our property where other programs put it

} // namespace

X11Clipboard::X11Clipboard(X11Connection& connection)
    : connection_(connection),
      window_(XCreateSimpleWindow(connection.display, connection.root, -1, -1, 1, 1, 0, 0, 0)) {
    // Parts of a long text are announced by PropertyNotify, which needs this mask; selection
    // events come without one.
    XSelectInput(connection.display, window_, PropertyChangeMask);
}

void X11Clipboard::Write(std::string text, ::Time now) {
    text_ = std::make_shared<const std::string>(std::move(text));
    since_ = now;
    XSetSelectionOwner(connection_.display, connection_.Name("CLIPBOARD"), window_, now);
}

std::string X11Clipboard::Read(::Time now) {
    ::Display* display = connection_.display;
    // Asking ourselves would time out, as Handle doesn't run while Read waits. The owner is
    // checked too, because text_ stays set until the SelectionClear has been handled.
    if (text_ && XGetSelectionOwner(display, connection_.Name("CLIPBOARD")) == window_)
        return *text_;
    const Atom property = connection_.Name(ReceivedText);
    const uint64_t until = Milliseconds() + Patience;
    XDeleteProperty(display, window_, property);
    XEvent event;
    while (XCheckTypedWindowEvent(display, window_, SelectionNotify,
                                  &event)) { // A late answer to an old question.
    }
    XConvertSelection(display, connection_.Name("CLIPBOARD"), connection_.Name("UTF8_STRING"), property,
                      window_, now);

    if (!WaitFor(event, SelectionNotify, until) || event.xselection.property == NoResource)
        return {};
    // What is queued here stems from our deletion and from the INCR announcement. Left there, it
    // would pass for the first part, and the loop would end on a property that is already gone.
    while (XCheckTypedWindowEvent(display, window_, PropertyNotify, &event)) { // The next ones tell of parts.
    }
    std::string text;
    Atom type = 0;
    if (!TakePart(text, type))
        return {};
    if (type != connection_.Name("INCR"))
        return text;

    // Deleting the property, as TakePart does, asks for the next part. An empty one ends the text.
    text.clear();
    while (text.size() <= LongestText) {
        if (!WaitFor(event, PropertyNotify, until))
            return {};
        // Our own deletions are reported as well; they carry PropertyDelete.
        if (event.xproperty.atom != property || event.xproperty.state != PropertyNewValue)
            continue;
        const size_t before = text.size();
        if (!TakePart(text, type) || text.size() == before)
            return text;
    }
    return {};
}

// Takes out events of this type for our window; others stay queued for the loop. The check also
// flushes our requests, so they are on their way before poll sleeps. Any input wakes it, hence the
// new check.
bool X11Clipboard::WaitFor(XEvent& event, int type, uint64_t until) {
    while (!XCheckTypedWindowEvent(connection_.display, window_, type, &event)) {
        // Signed, so that a missed deadline counts as negative: 1000 - 1005 gives -5, not a huge
        // wait.
        const auto rest = static_cast<int64_t>(until - Milliseconds());
        pollfd connection{ConnectionNumber(connection_.display), POLLIN, 0};
        if (rest <= 0 || poll(&connection, 1, static_cast<int>(rest)) == 0)
            return false;
    }
    return true;
}

// Appends the property to the text and deletes it in the same request. False if there was none or
// it exceeds LongestText; the server then keeps it. An INCR announcement isn't in format 8, so it
// yields its type and no text.
bool X11Clipboard::TakePart(std::string& text, Atom& type) {
    int format = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    // The length counts units of four bytes, hence the division.
    const int answer =
        XGetWindowProperty(connection_.display, window_, connection_.Name(ReceivedText), 0, LongestText / 4,
                           True, AnyPropertyType, &type, &format, &count, &rest, &data);
    if (answer == Success && format == 8)
        text.append(reinterpret_cast<const char*>(data), count);
    if (data)
        XFree(data);
    return answer == Success && type != NoResource && rest == 0;
}

bool X11Clipboard::Handle(const XEvent& event) {
    switch (event.type) {
    case SelectionRequest:
        Answer(event.xselectionrequest);
        return true;
    case SelectionClear:
        // Transfers under way hold the text themselves and can still finish.
        text_ = nullptr;
        return true;
    // Came after Read had stopped waiting for it.
    case SelectionNotify:
        return true;
    case PropertyNotify: {
        const XPropertyEvent& change = event.xproperty;
        const auto transfer = std::ranges::find_if(transfers_, [&](const Transfer& candidate) {
            return candidate.window == change.window && candidate.property == change.atom;
        });
        if (transfer != transfers_.end() && change.state == PropertyDelete)
            SendNextPart(transfer);
        return transfer != transfers_.end() || change.window == window_;
    }
    default:
        return false;
    }
}

// The requestor is told in either case. The property stays zero for a refusal, and it is filled
// before the notice goes out.
void X11Clipboard::Answer(const XSelectionRequestEvent& request) {
    XEvent answer{};
    answer.xselection.type = SelectionNotify;
    answer.xselection.requestor = request.requestor;
    answer.xselection.selection = request.selection;
    answer.xselection.target = request.target;
    answer.xselection.time = request.time;
    const Atom property = request.property == NoResource ? request.target : request.property; // old programs
    if (text_ && Offer(request.requestor, property, request.target))
        answer.xselection.property = property;
    XSendEvent(connection_.display, request.requestor, False, 0, &answer);
}

/// Puts the text, or what there is to know about it, into the other program's property.
bool X11Clipboard::Offer(::Window window, Atom property, Atom target) {
    ::Display* display = connection_.display;
    const Atom utf8 = connection_.Name("UTF8_STRING");
    const Atom plain = connection_.Name("text/plain;charset=utf-8");
    // The count is in items. For format 32 Xlib reads an array of long, whatever its size, so the
    // data must have that width.
    const auto write = [&](Atom type, int format, const void* data, size_t count) {
        XChangeProperty(display, window, property, type, format, PropModeReplace,
                        static_cast<const unsigned char*>(data), static_cast<int>(count));
    };
    if (target == connection_.Name("TARGETS")) {
        const Atom targets[] = {target, connection_.Name("TIMESTAMP"), utf8, plain};
        write(XA_ATOM, 32, targets, std::size(targets));
        return true;
    }
    if (target == connection_.Name("TIMESTAMP")) {
        write(XA_INTEGER, 32, &since_, 1);
        return true;
    }
    if (target != utf8 && target != plain)
        return false;
    if (text_->size() <= PartSize) {
        write(target, 8, text_->data(), text_->size());
        return true;
    }
    if (transfers_.size() == MostTransfers)
        transfers_.pop_front(); // Its program has probably ended.
    // Before the announcement is written, or the deletion that asks for the first part could be
    // missed.
    XSelectInput(display, window, PropertyChangeMask);
    transfers_.push_back({window, property, target, text_, 0});
    // The announcement carries the size; the text itself follows through SendNextPart.
    const size_t size = text_->size();
    write(connection_.Name("INCR"), 32, &size, 1);
    return true;
}

// 150000 bytes go out as 65536, 65536, 18928 and then 0: the empty part tells the receiver that
// the text has ended, and removes the transfer, so the iterator is invalid afterwards. A cut may
// fall inside a UTF-8 character, which is whole again once the parts are joined.
void X11Clipboard::SendNextPart(std::deque<Transfer>::iterator transfer) {
    const size_t count = std::min(transfer->text->size() - transfer->sent, PartSize);
    XChangeProperty(connection_.display, transfer->window, transfer->property, transfer->type, 8,
                    PropModeReplace,
                    reinterpret_cast<const unsigned char*>(transfer->text->data() + transfer->sent),
                    static_cast<int>(count));
    transfer->sent += count;
    if (count == 0)
        transfers_.erase(transfer);
}

} // namespace Platform::Windows
