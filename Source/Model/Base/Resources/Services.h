#pragma once

namespace Communication::Base {
class CommunicationManager;
}
namespace Library {
class Table;
}
namespace Model::RealTime {
class RealTimeManager;
}

namespace Model::Base {

class ModelResources;

/// What the model uses of the running program. The application fills it during start-up and empties it at the
/// end, on the main thread. Tests and tools run without: null means "skip that step".
struct Services {
    Communication::Base::CommunicationManager* communicationManager = nullptr;
    RealTime::RealTimeManager* realTimeManager = nullptr;
    const ModelResources* modelResources = nullptr;
    const Library::Table* library = nullptr; ///< This edition has none.
};

Services& GetServices();

} // namespace Model::Base
