#pragma once

#include "Core/Types/Property.h"

namespace Core::Windows::Controls {

/// The control that lies over a property's cell while the user edits it there. A property keeps one as its
/// last field, and hands on `EndEdit` to it.
///
/// Whoever is told that the editing has ended may delete the property, and with it this.
class InlineEditor {
public:
    using Host = Types::Property::InlineEditingHost;

    explicit InlineEditor(Types::Property& property) : property_(property) {}
    InlineEditor(const InlineEditor&) = delete;
    InlineEditor& operator=(const InlineEditor&) = delete;
    ~InlineEditor() { Close(); }

    /// Puts a new child of the host over the cell, and gives it the focus.
    void Open(Host& host, const WindowHandle& control, const Rectangle& cell);
    bool IsOpen() const { return host_; }
    /// Destroys the control, and tells the host. Nothing when none is open: so the control may call it for
    /// the focus that it loses meanwhile. Confirmed: the user wants this value, though it may be the old one.
    void Close(bool isConfirmed = false);

private:
    Types::Property& property_;
    Host* host_ = nullptr;
    WindowHandle control_;
};

} // namespace Core::Windows::Controls
