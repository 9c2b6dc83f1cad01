#pragma once

#include "Model/Base/Information/SelectionInformation.h"

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// Sums up what is selected.
class GetSelectionInformationOperation {
public:
    static Base::Information::SelectionInformation Run(Base::Project& project);
};

} // namespace Model::Operations
