/*
 * Sets, resets and prints the levels of universes in the open project, and lets time pass between
 * commands. The three commands for universes share one lookup by patch base, which throws when no
 * project is open or no universe matches. Waiting runs the program's frames, so the rest of it
 * carries on meanwhile.
 */
#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Universes/DmxUniverse.h"

#include <stdexcept>

namespace Live {

using Model::Base::DmxUniverse;

namespace {

DmxUniverse& FindUniverse(const Program& program, const std::string& number) {
    // Throws std::invalid_argument when the text doesn't start with a number.
    const unsigned long patchBase = std::stoul(number);
    DmxUniverse* const universe = program.GetProject().universes.FindIf(
        [patchBase](const DmxUniverse& candidate) { return candidate.patchBase.Get() == patchBase; });
    if (!universe)
        throw std::runtime_error("no such universe");
    return *universe;
}

const AddCommand wait{{"wait", "MILLISECONDS", 1, [](Program& program, const Arguments& arguments) {
                           program.Wait(static_cast<uint32_t>(std::stoul(arguments[0])));
                       }}};

// Channels count from 1 here and from 0 in the universe: "dmx 1 10 255" sets index 9 of universe 1
// to 255.
const AddCommand dmx{{"dmx", "UNIVERSE CHANNEL LEVEL", 3, [](Program& program, const Arguments& arguments) {
                          FindUniverse(program, arguments[0])
                              .SetChannelLevel(static_cast<uint32_t>(std::stoul(arguments[1])) - 1,
                                               static_cast<uint8_t>(std::stoul(arguments[2])));
                      }}};

const AddCommand reset{{"reset", "UNIVERSE", 1, [](Program& program, const Arguments& arguments) {
                            FindUniverse(program, arguments[0]).ResetLevels();
                        }}};

/// "Stage (sACN Universe 1): 255 128"
const AddCommand universe{{"universe", "UNIVERSE", 1, [](Program& program, const Arguments& arguments) {
                               const DmxUniverse& found = FindUniverse(program, arguments[0]);
                               // Format puts a space before each level, so none follows the colon.
                               Print(found.name.Get().ToStdString() + " (" +
                                     found.GetExternalUniverseText().ToStdString() +
                                     "):" + Format(found.GetOutput()));
                           }}};

} // namespace

} // namespace Live
