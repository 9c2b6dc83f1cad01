#pragma once

namespace Model::Base {

class FilterSet;

/// Hears of what a console chooses through a patched camera.
class CameraHandler {
public:
    virtual void FilterSetChosen(FilterSet& filterSet, bool undo) = 0;

protected:
    ~CameraHandler() = default;
};

} // namespace Model::Base
