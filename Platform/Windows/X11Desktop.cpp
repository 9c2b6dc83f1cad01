/*
 * Reads from the root window how the desktop is laid out: monitors from RandR, the free area and
 * the DPI from properties. Nothing is kept between calls, so each one asks the server anew.
 * Missing or senseless answers give way to the whole monitor, the whole root window or 96 DPI.
 */
#include "Platform/Windows/X11Desktop.h"

#include <cmath>
#include <cstdlib>

#include <X11/extensions/Xrandr.h>

namespace Platform::Windows {

namespace {

constexpr int DefaultDpi = 96;
constexpr int HighestDpi = 960;

// Of frames, for 96 DPI: no window manager makes them larger.
constexpr int TitleBar = 40;
constexpr int Border = 8;

/// What panels leave free, of the whole desktop; empty when nobody says.
Rect ReadWorkArea(X11Connection& connection) {
    if (!connection.HasWindowManager())
        return {}; // One that has ended may have left its numbers behind.
    const std::vector<unsigned long> areas =
        connection.ReadNumbers(connection.root, "_NET_WORKAREA", XA_CARDINAL);
    const std::vector<unsigned long> current =
        connection.ReadNumbers(connection.root, "_NET_CURRENT_DESKTOP", XA_CARDINAL);
    // Each desktop has four numbers: left, top, width and height. Those of desktop 1 begin at 4,
    // so at least 8 must be there.
    const size_t first = current.empty() ? 0 : current[0] * 4;
    if (first + 4 > areas.size())
        return {};
    const auto number = [&](size_t i) { return static_cast<int>(areas[first + i]); };
    return Rect::At({number(0), number(1)}, {number(2), number(3)});
}

} // namespace

std::vector<Monitor> ReadMonitors(X11Connection& connection, int dpi) {
    std::vector<Monitor> monitors;
    const Rect workArea = ReadWorkArea(connection);
    const int border = connection.HasWindowManager() ? Border * dpi / 96 : 0;
    const int titleBar = connection.HasWindowManager() ? TitleBar * dpi / 96 : 0;
    const auto add = [&](const Rect& whole) {
        const Rect cut = whole.Cut(workArea);
        const Rect work = cut.IsEmpty() ? whole : cut;
        // At 144 DPI a border has 8 * 144 / 96 = 12 pixels and a title bar 60: work from 0, 0 to
        // 1920, 1040 leaves room from 12, 60 to 1908, 1028.
        const Rect room{work.left + border, work.top + titleBar, work.right - border, work.bottom - border};
        monitors.push_back({whole, work, room});
    };
    int count = 0;
    XRRMonitorInfo* found = XRRGetMonitors(connection.display, connection.root, True, &count);
    for (int i = 0; i < count; ++i)
        add(Rect::At({found[i].x, found[i].y}, {found[i].width, found[i].height}));
    if (found)
        XRRFreeMonitors(found);
    // Callers take the first monitor without asking whether there is one, so the root window
    // serves when RandR names none.
    if (monitors.empty()) {
        XWindowAttributes root{};
        XGetWindowAttributes(connection.display, connection.root, &root);
        add({0, 0, root.width, root.height});
    }
    return monitors;
}

int ReadDpi(X11Connection& connection) {
    // The line break in front lets the search match the first line, too, but not a longer name
    // with the same ending.
    const std::string resources = "\n" + connection.ReadText(connection.root, "RESOURCE_MANAGER", XA_STRING);
    constexpr std::string_view Name = "\nXft.dpi:";
    const size_t place = resources.find(Name);
    if (place == std::string::npos)
        return DefaultDpi;
    // atof skips the blanks after the colon and gives 0 for what isn't a number, which then
    // becomes the default.
    const long dpi = std::lround(std::atof(resources.c_str() + place + Name.size()));
    return dpi > 0 && dpi <= HighestDpi ? static_cast<int>(dpi) : DefaultDpi;
}

} // namespace Platform::Windows
