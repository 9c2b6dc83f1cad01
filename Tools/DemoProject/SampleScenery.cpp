/*
 * Finds materials by name and puts copies of them on the parts of a wizard: Dress sends five parts
 * of an actor through Cover, and the caller chooses just the shirt.
 */
#include "DemoProject/SampleScenery.h"

#include "DemoProject/Builder.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Wizards/Actor.h"

using Core::Types::String;
using Model::Wizards::Actor;

void SampleScenery::Cover(Builder& builder, Model::Wizards::WizardPart& part, const String& material) {
    // A clone, so that the part has a material of its own.
    part.material.material.Set(builder.FindMaterial(material).Clone(builder.project.get()), false);
}

void SampleScenery::Dress(Builder& builder, Actor& actor, const String& shirt) {
    Cover(builder, *actor.hair.Get(), U"Brown hair");
    Cover(builder, *actor.skin.Get(), U"Skin");
    Cover(builder, *actor.shirt.Get(), shirt);
    Cover(builder, *actor.pants.Get(), U"Trousers");
    Cover(builder, *actor.shoes.Get(), U"Leather");
}
