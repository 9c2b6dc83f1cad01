/*
 * Starts and ends the playback of a snapshot that is looked up by its name in the open project.
 */
#include "Live/Command.h"
#include "Live/Program.h"
#include "Model/Base/Universes/Snapshot.h"

#include <stdexcept>

namespace Live {

namespace {

using Model::Base::Snapshot;

// The name has to match exactly. An unknown one throws before the playback is touched, so what is
// playing stays as it is.
Snapshot& FindSnapshot(const Program& program, const Program::String& name) {
    Snapshot* const snapshot = program.GetProject().snapshots.FindIf(
        [&name](const Snapshot& candidate) { return candidate.name.Get() == name; });
    if (!snapshot)
        throw std::runtime_error("no such snapshot");
    return *snapshot;
}

/// Without a name, playback ends.
const AddCommand play{
    {"play", "[NAME]", 0,
     [](Program& program, const Arguments& arguments) {
         program.GetPlayback().SelectSnapshot(
             arguments.empty() ? nullptr : &FindSnapshot(program, Program::String::FromUtf8(arguments[0])));
     },
     1}};

} // namespace

} // namespace Live
