#include "Core/Windows/WindowPlacementState.h"

#include "Core/Types/StringFormatter.h"

namespace Core::Windows {

WindowPlacementState ReadWindowUserState(IO::StreamingContext& context, IO::StreamReader& reader) {
    const auto version = reader.Read<uint8_t>();
    if (version != 1 && version != 2) {
        context.SetFailure(Types::Format(U"Unexpected window user state version {0}.", uint32_t{version}));
        return {};
    }
    WindowPlacementState state;
    if (reader.Read<bool>()) {
        state.rectangle.left = reader.Read<int32_t>();
        state.rectangle.top = reader.Read<int32_t>();
        state.rectangle.right = reader.Read<int32_t>();
        state.rectangle.bottom = reader.Read<int32_t>();
        state.rectangle.valid = !reader.IsFailed();
    }
    const auto showState = reader.Read<uint8_t>();
    if (showState <= static_cast<uint8_t>(ShowState::FullScreen))
        state.showState = static_cast<ShowState>(showState);
    return state;
}

} // namespace Core::Windows
