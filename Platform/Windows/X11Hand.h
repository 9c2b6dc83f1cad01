#pragma once

#include "Platform/Drawing/Geometry.h"
#include "Platform/Windows/X11Connection.h"

namespace Platform::Windows {

/// The hand that moves the pointer of a Wayland desktop. X11 sees that pointer only over its own windows, and
/// can't put it elsewhere. But a hidden one that is confined to a window stands still on the screen, while
/// the server tells how far the hand has moved.
///
/// That is so with mice. From fingers, tablets, remote desktops and virtual machines, which tell places,
/// nothing would come any more.
class X11Hand {
public:
    explicit X11Hand(X11Connection& connection);

    bool IsOnWayland() const { return isOnWayland_; }
    bool TellsPlaces() const;

    /// From an event of this number on, it counts from there.
    void Hold(Drawing::Point from, unsigned long since);
    void Release() { isHeld_ = false; }
    bool IsHeld() const { return isHeld_; }
    /// Where the pointer is for the program, when the server tells a place.
    Drawing::Point Find(Drawing::Point told, unsigned long event) const;

    /// True when the event was about the hand.
    bool Handle(XEvent& event);

private:
    void TakeMove(int device, unsigned long event, double x, double y);
    bool IsFinger() const;
    bool IsAbsolute(int device) const;

    X11Connection& connection_;
    bool isOnWayland_ = false;
    int extension_ = 0;

    int device_ = 0; ///< that moved last
    bool isAbsolute_ = false;
    bool tellsPlaces_ = false;
    int others_ = 0; ///< moves in a row that speak against it

    bool isHeld_ = false;
    unsigned long heldSince_ = 0;
    double x_ = 0;
    double y_ = 0;
};

} // namespace Platform::Windows
