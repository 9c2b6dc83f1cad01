#pragma once

#include "Core/Imaging/ScaledImageSet.h"
#include "Core/Types/Property.h"
#include "Core/Windows/Controls/InlineEditor.h"
#include "UI/Support/Commands/UserActionRegistry.h"

namespace UI::Windows {

/// What the rows of the key table share.
struct KeyConflicts {
    std::vector<Core::Windows::KeyBinding> bindings; ///< keys that more than one action has
    Core::Types::Ref<Core::Imaging::ScaledImageSet> mark;
};

/// The keys of an action. The editor records the next press of a function key, or of another key with Ctrl.
class KeyBindingProperty : public Core::Types::Property {
public:
    using KeyBinding = Core::Windows::KeyBinding;
    using Action = Support::ManagedUserAction;

    KeyBindingProperty(Action& action, bool isReadOnly, const KeyConflicts& conflicts)
        : Property({}, nullptr, isReadOnly), action_(action), conflicts_(conflicts) {}

    bool CanClear() const { return !IsReadOnly() && action_.binding.kind != KeyBinding::Kind::None; }
    bool CanReset() const { return action_.IsRebound(); }
    void Clear() { SetValue({}); }
    void Reset() { SetValue(action_.defaultBinding); }

    int32_t MeasureValue(PaintContext& context) const override;
    void DrawValue(PaintContext& context, const Rectangle& cell) const override;
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    void EndEdit() override { editor_.Close(); }

private:
    class Recorder;

    void SetValue(const KeyBinding& binding);
    /// Gives the width that the mark takes.
    int32_t DrawMark(PaintContext& context, const Rectangle& cell) const;

    Action& action_;
    const KeyConflicts& conflicts_;
    Core::Windows::Controls::InlineEditor editor_{*this};
};

} // namespace UI::Windows
