#pragma once

#include "Core/Windows/SubClassWindow.h"

#include <functional>

namespace Core::Windows::Controls {

/// A native list over which properties are edited in place: the parent of their editors.
class EditableList : public SubClassWindow {
public:
    /// Editors don't scroll with the rows: the function closes them.
    explicit EditableList(std::function<void()> finishEdit) : finishEdit_(std::move(finishEdit)) {}

protected:
    intptr_t HandleMessage(const Message& message) override;

private:
    std::function<void()> finishEdit_;
};

/// Beside a value in its cell, for 96 DPI. As in fields, so that a text stays in its place when it is edited.
constexpr int ValueMargin = 5;

/// The part of a cell in which the value stands.
Rectangle GetValuePlace(const Platform::Drawing::Rect& cell, int dpi);

} // namespace Core::Windows::Controls
