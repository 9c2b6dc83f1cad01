/*
 * Joins the base class's text with the panel's extra text, reading both anew at each call.
 */
#include "Model/Wizards/PanelAnnotation.h"

#include "Model/Base/Records/TypeValue.h"
#include "Model/Wizards/Panel.h"

namespace Model::Wizards {

using Core::Types::String;

PanelAnnotation::PanelAnnotation(Panel& annotated)
    : UnitAnnotation(Base::TypeValue::WizardAnnotation, annotated), panel_(annotated) {}

String PanelAnnotation::GetText() const {
    const String number = UnitAnnotation::GetText();
    const String extraText = panel_.extraText.Get();
    // With one text empty the other stands alone, so no comma is left over: 12 without extra text
    // stays 12.
    if (number.IsNullOrEmpty() || extraText.IsNullOrEmpty())
        return number.IsNullOrEmpty() ? extraText : number;
    return number + U", " + extraText;
}

} // namespace Model::Wizards
