#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "UI/Support/Tables/ChoiceUIProperty.h"

namespace UI::Support {

struct ExternalUniverseChoice {
    bool isAutomatic = false;
    Core::Types::String text{};
    Core::Types::Uuid identity{}; ///< Nil: none.
    Core::Types::String key{};

    /// A universe that comes back is the same choice, with a new identity.
    bool operator==(const ExternalUniverseChoice& other) const {
        return isAutomatic == other.isAutomatic && (isAutomatic || key.Compare(other.key) == 0);
    }
};

/// The universe of a live link that a universe of the project follows. In parentheses where it was found by
/// its number, and not chosen by the user.
class ExternalUniverseUIProperty : public ChoiceUIProperty<ExternalUniverseChoice> {
public:
    using Choice = ExternalUniverseChoice;

    ExternalUniverseUIProperty(const WindowHandle& table, String name, Model::Base::DmxUniverse& universe)
        : ChoiceUIProperty(table, std::move(name), universe, Model::Base::DmxUniverse::BlockAutoConnectionId),
          universe_(universe) {}

    void ChooseAutomatically();
    /// Other universes are there, which is no change of the project.
    void Refresh();

protected:
    Choice GetValue() const override;
    void SetValue(const Choice& value) override;
    String Format(const Choice& value) const override { return value.text; }
    String FormatValue() const override;
    std::vector<Choice> GetChoices() const override;

private:
    Model::Base::DmxUniverse& universe_;
};

} // namespace UI::Support
