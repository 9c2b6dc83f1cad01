/*
 * Follows the raw moves of the hand on Xwayland and turns them into a pointer place. The
 * constructor asks the server for raw motion, Handle picks those events out of the stream, and
 * TakeMove both judges what kind of device is moving and adds up the distance while the pointer is
 * held. Find then answers with the sum instead of the told place. Serial numbers decide which
 * events belong to a hold, so Hold needs the number from which counting starts.
 */
#include "Platform/Windows/X11Hand.h"

#include <algorithm>
#include <cmath>
#include <span>

#include <X11/extensions/XInput2.h>
#include <X11/extensions/Xrandr.h>

namespace Platform::Windows {

using Drawing::Point;

namespace {

/// The desktop tells of a move of either kind when it has put the pointer somewhere.
constexpr int MovesOfDesktop = 3;

// Newer servers have an extension of that name, which settles it without asking for monitors.
bool IsXwayland(const X11Connection& connection) {
    int code = 0;
    if (XQueryExtension(connection.display, "XWAYLAND", &code, &code, &code))
        return true;
    // Older ones say so in the names of their monitors.
    int count = 0;
    XRRMonitorInfo* monitors = XRRGetMonitors(connection.display, connection.root, True, &count);
    count = std::max(count, 0); // It is -1 when there is no answer.
    // With no answer, count is 0 and the range is empty, so the null pointer is never read.
    const bool isNamed = std::any_of(monitors, monitors + count, [&](const XRRMonitorInfo& monitor) {
        char* name = XGetAtomName(connection.display, monitor.name);
        const bool begins = name && std::string_view(name).starts_with("XWAYLAND");
        if (name)
            XFree(name);
        return begins;
    });
    if (monitors)
        XRRFreeMonitors(monitors);
    return isNamed;
}

} // namespace

// Any early return leaves isOnWayland_ false and no raw motion selected. The order matters: on a
// plain X11 server nothing of XInput is even asked.
X11Hand::X11Hand(X11Connection& connection) : connection_(connection) {
    int event = 0;
    int error = 0;
    int major = 2;
    int minor = 2;
    if (!IsXwayland(connection) ||
        !XQueryExtension(connection.display, "XInputExtension", &extension_, &event, &error) ||
        XIQueryVersion(connection.display, &major, &minor) != Success)
        return;
    unsigned char bits[XIMaskLen(XI_LASTEVENT)]{};
    XISetMask(bits, XI_RawMotion);
    XIEventMask mask{XIAllMasterDevices, sizeof bits, bits};
    XISelectEvents(connection.display, connection.root, &mask, 1);
    isOnWayland_ = true;
}

bool X11Hand::TellsPlaces() const {
    return tellsPlaces_ || IsFinger();
}

void X11Hand::Hold(Point from, unsigned long since) {
    isHeld_ = true;
    heldSince_ = since;
    x_ = from.x;
    y_ = from.y;
}

// Events older than the hold keep the told place, since the sum doesn't apply to them.
Point X11Hand::Find(Point told, unsigned long event) const {
    if (!isHeld_ || event < heldSince_)
        return told;
    // The sum keeps fractions and is rounded only here: three moves of 0.4 give 1.2, thus 1, where
    // rounding each would give 0.
    return {static_cast<int>(std::lround(x_)), static_cast<int>(std::lround(y_))};
}

bool X11Hand::Handle(XEvent& event) {
    if (event.type != GenericEvent || event.xcookie.extension != extension_)
        return false;
    // The event is the extension's even without its data, so it still counts as handled.
    if (!XGetEventData(connection_.display, &event.xcookie))
        return true;
    const auto& raw = *static_cast<const XIRawEvent*>(event.xcookie.data);
    // Only the axes that have moved have a value.
    const double* value = raw.valuators.values;
    // Values are packed: if only axis 1 moved, its value comes first. So x must be taken before y.
    const auto take = [&](int axis) { return XIMaskIsSet(raw.valuators.mask, axis) ? *value++ : 0.0; };
    const double x = take(0);
    const double y = take(1);
    if (value != raw.valuators.values) // Otherwise the wheel was turned.
        TakeMove(raw.sourceid, raw.serial, x, y);
    XFreeEventData(connection_.display, &event.xcookie);
    return true;
}

void X11Hand::TakeMove(int device, unsigned long event, double x, double y) {
    // The server is asked about a device only when another one starts to move.
    if (std::exchange(device_, device) != device)
        isAbsolute_ = IsAbsolute(device);
    // Starting from relative, three absolute moves in a row change nothing and the fourth
    // switches. One that agrees resets the count.
    others_ = isAbsolute_ == tellsPlaces_ ? 0 : others_ + 1;
    if (others_ > MovesOfDesktop) {
        tellsPlaces_ = isAbsolute_;
        others_ = 0;
    }
    if (isHeld_ && !isAbsolute_ && event >= heldSince_) {
        x_ += x;
        y_ += y;
    }
}

/// Fingers send no raw moves. But the server's pointer has the axes of the device that moved it last, and
/// keeps the touch screen's part that counts fingers.
bool X11Hand::IsFinger() const {
    int count = 0;
    XIDeviceInfo* pointer = XIQueryDevice(connection_.display, XIAllMasterDevices, &count);
    if (!pointer)
        return false;
    // The two start out different, so a pointer without either part is no finger.
    int axes = 0;
    int fingers = -1;
    for (const XIAnyClassInfo* part :
         std::span(pointer->classes, static_cast<size_t>(pointer->num_classes))) {
        if (part->type == XIValuatorClass)
            axes = part->sourceid;
        else if (part->type == XITouchClass)
            fingers = part->sourceid;
    }
    XIFreeDeviceInfo(pointer);
    return axes == fingers;
}

bool X11Hand::IsAbsolute(int device) const {
    int count = 0;
    XIDeviceInfo* found = XIQueryDevice(connection_.display, device, &count);
    if (!found)
        return false;
    const bool isAbsolute =
        std::any_of(found->classes, found->classes + found->num_classes, [](const XIAnyClassInfo* part) {
            return part->type == XIValuatorClass &&
                   reinterpret_cast<const XIValuatorClassInfo*>(part)->mode == XIModeAbsolute;
        });
    XIFreeDeviceInfo(found);
    return isAbsolute;
}

} // namespace Platform::Windows
