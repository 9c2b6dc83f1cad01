#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Composite/Rectangle.h"

#include <cstdint>

namespace Core::Windows {

enum class ShowState : uint32_t { Normal, Maximised, FullScreen };

/// Where the user has put a window.
struct WindowPlacementState {
    /// On the screen. Unlike elsewhere, right and bottom are not part of it: files hold it this way.
    Types::Composite::Rectangle rectangle;
    ShowState showState = ShowState::Normal;

    friend bool operator==(const WindowPlacementState&, const WindowPlacementState&) = default;
};

/// What views store of their window:
///
///   u8 version, 1 or 2 | u8 has a rectangle | [i32 left, top, right, bottom] | u8 show state
///
/// Another version fails the context, and the window keeps its default place.
WindowPlacementState ReadWindowUserState(IO::StreamingContext& context, IO::StreamReader& reader);
void WriteWindowUserState(IO::StreamWriter& writer, const WindowPlacementState& state);

} // namespace Core::Windows
