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

void WriteWindowUserState(IO::StreamWriter& writer, const WindowPlacementState& state) {
    writer.Write<uint8_t>(2);
    writer.Write<bool>(state.rectangle.valid);
    if (state.rectangle.valid) {
        for (const int32_t edge :
             {state.rectangle.left, state.rectangle.top, state.rectangle.right, state.rectangle.bottom})
            writer.Write<int32_t>(edge);
    }
    writer.Write<uint8_t>(static_cast<uint8_t>(state.showState));
}

} // namespace Core::Windows
