#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <span>

namespace Model::Base {
class UISettings;
}

namespace UI::Windows {

class SimulatorViewWindow;

/// Makes pictures of what a view shows. For files it begins with the question for their name.
class SimulatorViewStills {
public:
    explicit SimulatorViewStills(SimulatorViewWindow& window) : window_(window) {}

    /// As it stands, without the buttons.
    void Save();
    /// For others, in a size and range of their own.
    void Render();

    /// What a live view shows of the venue alone, as fast as the view itself; null for others.
    Core::Types::Ref<Core::Imaging::Image> Take(Core::Types::Composite::Vector2i size);
    /// Stills are no larger than the view, as long as that has a fair size.
    static Core::Types::Composite::Vector2i FitSize(Core::Types::Composite::Vector2i wanted,
                                                    Core::Types::Composite::Vector2i view);

private:
    using String = Core::Types::String;

    struct Format {
        String title; ///< a phrase of the file types
        String extensions;
    };

    /// The formats that the user chose last, by their extensions. The project has them under this name:
    ///
    ///   u32 0 | str of saved pictures | str of rendered ones
    struct LastFormats {
        static constexpr char32_t Name[] = U"SimulatorViewWindow";
        void Load(const Model::Base::UISettings& settings);
        void Save(Model::Base::UISettings& settings) const;

        String saved;
        String rendered;
    };

    /// An empty path: the user has changed his mind.
    String AskForPath(const String& title, std::span<const Format> formats, String LastFormats::*last);

    SimulatorViewWindow& window_;
};

} // namespace UI::Windows
