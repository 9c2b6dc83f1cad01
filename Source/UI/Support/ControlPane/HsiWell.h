#pragma once

#include "UI/Support/ControlPane/ColourWell.h"
#include "UI/Support/ControlPane/HsvColor.h"

namespace UI::Support::ControlPane {

/// Hue, saturation and intensity of a light source that can have any colour, however it wants it to be given.
class HsiWell : public ColourWell {
public:
    HsiWell(FixtureWindow& column, const FixtureFeatures::LightSource& light);

private:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Read = std::function<std::optional<float>(uint32_t feature)>;

    /// What the light source is told.
    enum class System : uint8_t {
        Emitters, ///< Levels of its emitters, whichever it has.
        Rgb,      ///< Those of a red, a green and a blue one,
        Wrgb,     ///< and of a white one.
        RgbColor,
        HsiColor,
        XyColor
    };
    static System GetSystem(const FixtureFeatures::LightSource& light);

    std::vector<Request> GetRequests() const override;
    Values ReadValues(const Read& read) const override;
    Color UpdateColors() override;

    HsvColor GetColor() const { return {GetValue(0), GetValue(1), GetValue(2)}; }
    std::vector<Request> GetEmitterRequests(const Vector3f& rgb) const;
    std::vector<Request> GetXyRequests() const;
    Vector3f ReadRgb(const Read& read) const;

    const Model::RealTime::MechanicalColorimetries::Handle colorimetry_;
    const System system_;
    // What dims all cells, whatever their colour. Without both, the colour itself gets darker.
    bool hasLevel_ = false;
    bool hasIntensity_ = false;
};

} // namespace UI::Support::ControlPane
