#pragma once

#include "DefaultConfiguration.h"
#include "DemoProject/Builder.h"
#include "Gallery/DrawnPage.h"
#include "HandLamps.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

namespace Gallery {

/// A grey floor and a grey wall, with lamps that do what a page says.
class Room {
public:
    using LightBeam = Model::Base::LightBeam;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    explicit Room(UI::Gx::RenderResources& resources);

    /// Grey, if its material says nothing else.
    Model::Base::Static& AddBox(const Vector3f& centre, const Vector3f& size);
    void AddTruss(const Vector3f& centre);
    void AddHaze(float density);
    /// As `HandLamps` do.
    LightBeam& AddLamp(const LightBeam::Definition& definition, const Matrix4f& place, float angle,
                       float lumen, const std::vector<Vector3f>& colors = {HandLamps::White},
                       const Model::Base::MediaStreamBroker* broker = nullptr);

    /// One of the demo's heads, from 1 on.
    void SetGobo(LightBeam& beam, uint32_t number);

    UI::Gx::Ref<UI::Gx::TextureHandle> Draw(const UI::Gx::CameraViewParameters& camera,
                                            const Platform::Drawing::Size& size, int quality);

    /// For whatever else stands there.
    Builder& GetBuilder() { return builder_; }

private:
    UI::Gx::RenderResources& resources_;
    HandLamps lamps_;
    Builder builder_;
    std::unique_ptr<Model::Base::LightingFixture> head_; ///< has the gobos
    const DefaultConfiguration configuration_;
};

} // namespace Gallery
