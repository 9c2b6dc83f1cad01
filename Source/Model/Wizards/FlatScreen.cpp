/*
 * Builds a display from two parts: a thin box for the picture, and a housing of four bars with a
 * plate behind. Sizes start from the diagonal, which GetScreenSize turns into width and height for
 * the mapping, the mesh key and the mesh alike. The mesh key therefore holds the results and not
 * the diagonal and ratio themselves.
 */
#include "Model/Wizards/FlatScreen.h"

namespace Model::Wizards {

const WizardClass FlatScreen::Description{
    .type = Type::FlatScreen,
    .typeValue = 0x260000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<FlatScreen>(project);
    },
    .name = U"FlatScreen",
    .seed = 0xA8C25189,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"Thickness", &FlatScreen::thickness),
               WizardField::Number(U"AspectRatio", &FlatScreen::aspectRatio),
               WizardField::Number(U"DisplaySize", &FlatScreen::displaySize),
               WizardField::Number(U"BorderWidth", &FlatScreen::borderWidth),
               WizardField::Constant(0xFF646464),
               WizardField::Number({}, &FlatScreen::weight, {.since = 230000003, .isShape = false}),
               WizardField::Look(0, {.material = U"DisplayImage"})},
};

FlatScreen::FlatScreen(Base::Project* project) : Wizard(project, Description) {
    AddPart(screen, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
    AddPart(housing, HousingId, 0, {.color = 0xFF323232});
}

// The factors are the sides of a screen whose diagonal is 1, as in 0.8² + 0.6² = 1. A diagonal of
// 0.4826 at 4:3 gives about 0.386 by 0.290. Unknown ratios count as 4:3.
Core::Types::Composite::Vector2f FlatScreen::GetScreenSize() const {
    const float size = displaySize.Get();
    switch (aspectRatio.Get()) {
    case AspectRatios::Ratio16To10:
        return {0.848f * size, 0.53f * size};
    case AspectRatios::Ratio16To9:
        return {0.872f * size, 0.49f * size};
    default:
        return {0.8f * size, 0.6f * size};
    }
}

Core::Types::Composite::Matrix4f FlatScreen::GetDefaultMappingTransformation() const {
    const auto [width, height] = GetScreenSize();
    return Core::Types::Composite::Matrix4f::CreateTranslation(-width / 2, -height / 2, 0);
}

// Whatever BuildPart reads has to be in here, or displays of different shape would get equal keys.
// The weight shapes nothing and stays out.
void FlatScreen::AddToKey(Base::MeshKey& key) const {
    const auto [width, height] = GetScreenSize();
    key.Add(width, height, thickness.Get(), borderWidth.Get());
}

void FlatScreen::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    const auto [width, height] = GetScreenSize();
    const float depth = thickness.Get();
    const float border = borderWidth.Get();
    const auto addBox = [&builder](const Vector3f& centre, const Vector3f& size) {
        builder.transform = true;
        builder.pointMatrix = Core::Types::Composite::Matrix4f::CreateTranslation(centre);
        builder.AddBox(size);
    };
    if (part.partId == WizardPart::OnlyPart) {
        builder.AddBox({width, height, ScreenDepth});
    } else { // Four bars, flush with the front of the screen, and a plate behind it.
        // A thickness of 0.04 puts the middle of the bars at -0.0175, so they reach from -0.0375
        // to 0.0025, where the screen has its front.
        const float z = ScreenDepth / 2 - depth / 2;
        for (const float side : {1.0f, -1.0f}) {
            // These bars take in the corners; the upright ones are just as high as the screen, so
            // that none overlap.
            addBox({0, side * (height + border) / 2, z}, {width + 2 * border, border, depth});
            addBox({side * (width + border) / 2, 0, z}, {border, height, depth});
        }
        // Fills the depth from the back of the screen to the back of the bars. A housing no
        // thicker than the screen has no room for it.
        if (const float rest = depth - ScreenDepth; rest > 0)
            addBox({0, 0, -depth / 2}, {width, height, rest});
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
