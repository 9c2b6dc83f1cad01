#pragma once

#include "Communication/Base/FixtureData.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Windows/DragAndDrop.h"

#include <functional>
#include <span>
#include <vector>

namespace Model::Base {
class Fixture;
class Project;
} // namespace Model::Base

namespace UI::Support {

/// Fixtures that a console has described, on their way to where they stand.
class ConsolePatch : public Core::Windows::DragAndDrop {
public:
    using FixtureData = Communication::Base::FixtureData;

    static constexpr uint32_t Kind = 0x436F5061; ///< "CoPa"

    explicit ConsolePatch(std::vector<FixtureData> described)
        : DragAndDrop(Kind), fixtures(std::move(described)) {}

    /// The library has all their types.
    static bool CanCreate(std::span<const FixtureData> fixtures);
    /// Selects them. Those whose type the library lacks are left out; the others are counted from 0.
    using GetPlace = std::function<Core::Types::Composite::Matrix4f(const FixtureData& data, int32_t index)>;
    static void Create(Model::Base::Project& project, std::span<const FixtureData> fixtures,
                       const GetPlace& getPlace);
    /// For fixtures that stand there already, one for each, in the order of their channels. What they are
    /// called stays.
    static void Assign(Model::Base::Project& project, std::vector<Model::Base::Fixture*> present,
                       std::span<const FixtureData> fixtures);

    const std::vector<FixtureData> fixtures;
};

} // namespace UI::Support
