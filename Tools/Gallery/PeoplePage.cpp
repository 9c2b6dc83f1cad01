// People from near: faces with each kind of hair and in different light, and figures in each pose.
#include "Core/Types/Composite/Angles.h"
#include "Gallery/Room.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Wizards/Actor.h"

#include <functional>
#include <vector>

namespace Gallery {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Wizards::Actor;

/// It shines on the face.
struct Lamp {
    float side;  ///< in radians, from the front to the left
    float angle; ///< from straight above
    float lumen;
    // Metres from a point 1.4 m above the floor, around which the lamp is swung.
    float distance = 4.5f;
    Vector3f color = HandLamps::White;
};

struct Light {
    // The stronger lamp is on the right and the weaker one on the left, as positive angles go to
    // the left.
    std::vector<Lamp> lamps{{-0.6f, 0.9f, 5000}, {0.7f, 1.0f, 2500}};
    float ambientStrength = 0.2f;
};

/// Fills a page with pictures of people, row by row.
class PhotoStudio {
public:
    PhotoStudio(const DrawnPage& page, float height, float distance, const Platform::Drawing::Size& size)
        : page_(page), height_(height), distance_(distance), size_(size) {
        // This pointer is global, so only one studio may exist at a time: the first to go would
        // take the models from the other. Members are initialized before the body runs, so models_
        // is already there.
        Model::Base::GetServices().modelResources = models_.get();
    }
    // Runs before the members are destroyed, so the pointer never leads to models that are gone.
    ~PhotoStudio() { Model::Base::GetServices().modelResources = nullptr; }

    /// Somebody who stands a few degrees turned to the side. Of the height of the room, 0.4 m are seen from 1
    /// m.
    void Shoot(float degrees, const std::function<void(Actor&)>& dress, const Light& light = {}) {
        // Each picture has a room of its own, so no lamp or person is left over from the one
        // before.
        Room room(page_.resources);
        // The transformations apply from left to right: up by the distance, tilted by the angle,
        // raised by 1.4 m, then turned to the side. An angle of 0 is straight above. With 2.5 and
        // a distance of 1.3 the lamp is at 1.4 + 1.3 * cos(2.5) = 0.36 m, so it shines from below.
        for (const auto& [side, angle, lumen, distance, color] : light.lamps)
            room.AddLamp(HandLamps::MakeLens(2, 0.2f, 0.2f),
                         Matrix4f::CreateTranslation(0, distance, 0) *
                             Matrix4f::CreateRotation({1, 0, 0}, -angle) *
                             Matrix4f::CreateTranslation(0, 1.4f, 0) * Matrix4f::CreateRotationY(side),
                         40, lumen, {color});
        auto& person = room.GetBuilder().AddObject<Actor>();
        person.SetTransformation(Matrix4f::CreateRotationY(degrees * Core::Types::Composite::StoredDegree),
                                 false);
        // Comes before the painting, so that Paint meets the parts as the chosen style has left
        // them.
        dress(person);
        Paint(room, *person.hair.Get(), 0xFF4A3426, 0.45f);
        Paint(room, *person.skin.Get(), 0xFFFFE9CA, 0.6f);
        Paint(room, *person.shirt.Get(), 0xFF5F8F5A, 0.9f);
        Paint(room, *person.pants.Get(), 0xFF404040, 0.9f);
        Paint(room, *person.shoes.Get(), 0xFF282828, 0.4f);
        // Eye and target are at the same height, so the view is level. From 3 m, 43 degrees show 2
        // * 3 * tan(21.5°) = 2.4 m, enough for a whole figure around a height of 1.05 m.
        const auto picture = room.Draw({.eye = {0, height_, distance_},
                                        .target = {0, height_, 0},
                                        .fieldOfView = distance_ > 1 ? 43.0f : 22.0f,
                                        .ambientStrength = light.ambientStrength,
                                        .ambientColor = HandLamps::White},
                                       size_, 4);
        // The page has to be at least as wide as one picture, or this is 0 and the division below
        // fails.
        const int columns = page_.size.width / size_.width;
        // Copies the picture to its cell. With 4 columns of 400 x 440, picture 5 goes to column 5
        // % 4 = 1 and row 5 / 4 = 1, at (400, 440).
        page_.commands.Add(UI::Gx::CopyTextureRegionCommand{
            picture,
            page_.target,
            {0, 0, static_cast<uint32_t>(size_.width), static_cast<uint32_t>(size_.height)},
            static_cast<uint32_t>(count_ % columns * size_.width),
            static_cast<uint32_t>(count_ / columns * size_.height)});
        ++count_;
    }

private:
    static void Paint(Room& room, Model::Wizards::WizardPart& part, uint32_t color, float roughness) {
        auto material = std::make_unique<Model::Base::Material>(room.GetBuilder().project.get());
        material->baseColor.Store(Core::Types::Color(color));
        // Colour and roughness are stored before the material is handed over, as the pointer is
        // empty after the move.
        material->roughness.Store(roughness);
        part.material.material.Set(std::move(material), false);
    }

    const DrawnPage& page_;
    const float height_;
    const float distance_;
    const Platform::Drawing::Size size_;
    const std::unique_ptr<const Model::Base::ModelResources> models_ = Model::Base::ModelResources::Create();
    // Pictures taken so far, which is also the number of the next cell.
    int count_ = 0;
};

void DrawFaces(const DrawnPage& page) {
    PhotoStudio studio(page, 1.63f, 1, {400, 440});
    const auto shoot = [&](Actor::HairStyles hair, bool hasBeard) {
        // Four pictures fill one row of the page, so each hair style has a row to itself.
        for (const float degrees : {0.0f, 45.0f, 90.0f, 160.0f})
            studio.Shoot(degrees, [&](Actor& person) {
                person.hairStyle.Set(hair, false);
                person.beard.Set(hasBeard, false);
                person.moustache.Set(hasBeard, false);
            });
    };
    shoot(Actor::HairStyles::Short, false);
    shoot(Actor::HairStyles::Long, false);
    shoot(Actor::HairStyles::None, false);
    shoot(Actor::HairStyles::Short, true);

    // From above, from below, from all sides, and by one blue lamp.
    const Light lights[] = {{{{0, 0.15f, 7000}}},
                            {{{0.1f, 2.5f, 600, 1.3f}}, 0.05f},
                            {{}, 1},
                            {{{-0.5f, 1, 9000, 4.5f, {0.02f, 0.1f, 1.4f}}}, 0}};
    // The last row, one picture for each light. The empty braces in the third mean no lamps at
    // all, not the two default ones, so only the ambient light is left. In the fourth the ambient
    // light is 0, so that only the lamp counts.
    for (const Light& light : lights)
        studio.Shoot(
            20, [](Actor& person) { person.hairStyle.Set(Actor::HairStyles::None, false); }, light);
}

/// Each pose of the arms, then each of the legs, and high heels.
void DrawPoses(const DrawnPage& page) {
    PhotoStudio studio(page, 1.05f, 3, {320, 440});
    const auto shoot = [&](uint32_t arms, uint32_t legs, Actor::ShoeStyles shoes) {
        for (const float degrees : {0.0f, 60.0f})
            studio.Shoot(degrees, [&](Actor& person) {
                person.armsPose.Set(Actor::ArmPoses{arms}, false);
                person.legsPose.Set(Actor::LegPoses{legs}, false);
                person.shoeType.Set(shoes, false);
            });
    };
    // The numbers are turned into poses without a check, so this bound and the one for the legs
    // have to agree with the enumerations.
    for (uint32_t arms = 0; arms < 9; ++arms)
        shoot(arms, 0, Actor::ShoeStyles::Plain);
    // Starts at 1, because the pictures of the arms have already shown pose 0 of the legs.
    for (uint32_t legs = 1; legs < 6; ++legs)
        shoot(4, legs, Actor::ShoeStyles::Plain);
    shoot(4, 0, Actor::ShoeStyles::HighHeels);
}

// 4 * 4 pictures of hair and 4 of light make 20: 4 columns of 400 and 5 rows of 440. Another
// picture would need a higher page.
const AddPage faces{{.name = "faces", .size = {1600, 2200}, .draw = DrawFaces}};
// 9 poses of the arms, 5 of the legs and the heels, each from two sides, make 30 pictures: 6
// columns of 320 and 5 rows of 440.
const AddPage poses{{.name = "poses", .size = {1920, 2200}, .draw = DrawPoses}};

} // namespace
} // namespace Gallery
