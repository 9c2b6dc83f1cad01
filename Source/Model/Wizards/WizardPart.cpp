/*
 * Sets up a part whose id, flags and look stay fixed, and stores a new body in it at once.
 */
#include "Model/Wizards/WizardPart.h"

#include "Model/Base/Records/TypeValue.h"

namespace Model::Wizards {

WizardPart::WizardPart(Base::Project* project, uint32_t id, uint32_t partFlags, const FixedLook& fixedLook)
    : ProjectItem(project, Base::TypeValue::WizardPart), partId(id), flags(partFlags), look(fixedLook) {
    body.Store(std::make_unique<Base::Body>(project));
}

} // namespace Model::Wizards
