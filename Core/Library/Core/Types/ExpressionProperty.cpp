/*
 * Keeps a measured value in base units within its limits and remembers the one it replaced. Text
 * typed into the inline editor comes back through the callback given to `editor_`, which calls
 * `SetValue`, so typed and programmed changes meet the same limits and tell the same handlers.
 */
#include "Core/Types/ExpressionProperty.h"

namespace Core::Types {

using Windows::WindowHandle;
using Windows::Controls::EditBox;
using Windows::Controls::EditBoxHandler;

ExpressionProperty::ExpressionProperty(String name, Expression::Kind kind, float value, float minimum,
                                       float maximum)
    : NumberProperty(std::move(name), value), minimum_(minimum), maximum_(maximum), previousValue_(value),
      kind_(kind), editor_(*this, [this](const EditBox& box) {
          SetValue(box.EvaluateMeasure());
          return true;
      }) {}

void ExpressionProperty::SetValue(float value, bool isSilent) {
    // Must come before the base class stores the new value. Silent settings and equal values move
    // it as well.
    previousValue_ = GetValue();
    NumberProperty::SetValue(Limit(value, minimum_, maximum_), isSilent);
}

bool ExpressionProperty::LoadFrom(const Preferences& preferences, const String& key) {
    if (!NumberProperty::LoadFrom(preferences, key))
        return false;
    // The base class loads through the virtual `SetValue`, which has just put the replaced value
    // here.
    previousValue_ = GetValue();
    return true;
}

String ExpressionProperty::GetText() const {
    return Expression::FormatValue(GetValue(), kind_, false, true);
}

String ExpressionProperty::GetShownText() const {
    return Expression::FormatValue(GetValue(), kind_, true, true);
}

bool ExpressionProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    const auto create = [this](const WindowHandle& parent, EditBoxHandler* handler, uint32_t flags) {
        return EditBox::CreateMeasure(parent, handler, kind_, flags);
    };
    EditBox* const box = editor_.Open(host, cell, create);
    if (box)
        box->SetMeasureValue(GetValue());
    return box;
}

} // namespace Core::Types
