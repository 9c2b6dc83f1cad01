#pragma once

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Fixtures/LightBeam.h"
#include "UI/Gx/Frame/CameraViewParameters.h"
#include "UI/Gx/Frame/ViewState.h"

namespace Gallery {

/// A grey floor and a grey wall, with lamps that do what a page says.
class Room {
public:
    using LightBeam = Model::Base::LightBeam;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr Vector3f White{0.978f, 1.003f, 1.079f};

    explicit Room(UI::Gx::RenderResources& resources);

    void AddBox(const Vector3f& centre, const Vector3f& size);
    void AddTruss(const Vector3f& centre);
    void AddHaze(float density);
    /// Shines along -y of its place, with the angle and the lumen of the optics. Each colour is that of a
    /// cell. A broker with pictures stays as long as the room.
    LightBeam& AddLamp(const LightBeam::Definition& definition, const Matrix4f& place, float angle,
                       float lumen, const std::vector<Vector3f>& colors,
                       const Model::Base::MediaStreamBroker* broker = nullptr);

    UI::Gx::Ref<UI::Gx::TextureHandle> Draw(const UI::Gx::CameraViewParameters& camera,
                                            const Platform::Drawing::Size& size, int quality);

    Model::Base::Project& GetProject() { return *builder_.project; }

private:
    UI::Gx::RenderResources& resources_;
    std::vector<std::vector<std::unique_ptr<LightBeam>>> beams_; ///< The project goes before them.
    Builder builder_;
    const DefaultConfiguration configuration_;
};

/// A lamp of one opening.
Model::Base::LightBeam::Definition MakeLens(uint32_t apertureType, float width, float height);

} // namespace Gallery
