#pragma once

#include "Core/Types/String.h"

class Builder;

namespace Model::Wizards {
class Actor;
class WizardPart;
} // namespace Model::Wizards

/// What scenery of the sample projects is covered with: materials of their common list.
namespace SampleScenery {

void Cover(Builder& builder, Model::Wizards::WizardPart& part, const Core::Types::String& material);
void Dress(Builder& builder, Model::Wizards::Actor& actor, const Core::Types::String& shirt);

} // namespace SampleScenery
