#pragma once

#include "Core/Types/Expression.h"
#include "Core/Types/NumberProperty.h"
#include "Core/Windows/Controls/InlineEditBox.h"

namespace Core::Types {

/// A number with a unit, kept in the base unit. Beyond its limits it becomes the nearest one; equal limits
/// are none.
class ExpressionProperty : public NumberProperty<float> {
public:
    ExpressionProperty(String name, Expression::Kind kind, float value, float minimum, float maximum);

    void SetValue(float value, bool isSilent = false) override;
    /// The one that the last setting replaced. What was loaded replaced nothing.
    float GetPreviousValue() const { return previousValue_; }
    String GetText() const; ///< in the user's system of measurement alone

    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }
    bool LoadFrom(const Preferences& preferences, const String& key) override;

protected:
    String GetShownText() const override;

private:
    float minimum_;
    float maximum_;
    float previousValue_;
    Expression::Kind kind_;
    Windows::Controls::InlineEditBox editor_;
};

} // namespace Core::Types
