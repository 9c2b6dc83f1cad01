#pragma once

#include <cstdint>
#include <memory>

namespace Model::Base {
class Project;
}

/// A festival with as many lamps as one asks for. It shows what large shows cost: the demo's few lamps hide
/// it.
///
/// Of ten lamps, seven are moving heads, the others LED washes. They hang on 20 trusses above 200 people, in
/// the haze of five volumes and before 20 screens with a video.
class Arena {
public:
    static std::unique_ptr<Model::Base::Project> Create(uint32_t lamps);

    /// What a console sends in this frame: all heads sweep, and all colours change. Every third lamp is dark,
    /// and every fourth has a gobo, if it has any.
    static void SetLevels(Model::Base::Project& project, uint32_t frame);
};
