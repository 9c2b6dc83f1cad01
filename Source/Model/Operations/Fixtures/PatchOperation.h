#pragma once

#include <cstdint>
#include <vector>

namespace Model::Base {
class DmxUniverse;
class Project;
class UniversePatchable;
} // namespace Model::Base

namespace Model::Operations {

/// Patches objects one after another, from an address on, and goes on in the next universe when one is full.
/// The whole run is one step to undo.
class PatchOperation {
public:
    class PromptHandler;

    /// With what was chosen last in the project. The patchables stay in the order given.
    PatchOperation(Base::Project& project, std::vector<Base::UniversePatchable*> patchables);

    /// Asks for the address and the rest, except when a single object is to go to a given one.
    void Run(PromptHandler& handler, Base::DmxUniverse* startUniverse, uint16_t startChannel);

    uint32_t GetRequiredChannelCount() const;
    const Base::Project& GetProject() const { return project_; }

    static void UnpatchSelection(Base::Project& project);

    // What the user may change

    Base::DmxUniverse* universe; ///< May be null until the user has chosen.
    uint16_t channel;            ///< From 0 on.
    uint32_t fixturesPerBlock;   ///< So many share their channels.
    uint16_t channelOffset;      ///< From one block to the next; 0: each takes what it needs.

private:
    enum class Outcome { Done, Cancelled };

    struct Block {
        std::vector<Base::UniversePatchable*> members;
        uint32_t footprint = 0; ///< Of the largest one.
    };

    std::vector<Block> MakeBlocks() const;
    Outcome PatchBlocks(PromptHandler& handler);
    Base::DmxUniverse* FindNextUniverse() const;
    void StoreDefaults();

    Base::Project& project_;
    const std::vector<Base::UniversePatchable*> patchables_;
};

class PatchOperation::PromptHandler {
public:
    enum class Answer { Continue, ContinueUntilComplete, Stop, Cancel };

    /// Lets the user change the operation. False when it was cancelled.
    virtual bool AskPatchParameters(PatchOperation& operation) = 0;
    /// A universe is full. The next one is null when there is none, or more than one of its number.
    virtual Answer AskOverflow(const PatchOperation& operation, const Base::DmxUniverse& full,
                               const Base::DmxUniverse* next) = 0;

protected:
    ~PromptHandler() = default;
};

} // namespace Model::Operations
