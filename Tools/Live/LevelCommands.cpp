/*
 * Adds a command that first calls CountLevels on the watcher, then prints the number that
 * GetLevelCount returns, on one line.
 */
#include "Live/Command.h"
#include "Live/Program.h"

namespace Live {

namespace {

const AddCommand count{{"count", "", 0, [](Program& program, const Arguments&) {
                            program.GetWatcher().CountLevels();
                            Print(std::to_string(program.GetWatcher().GetLevelCount()) +
                                  " changes of levels");
                        }}};

} // namespace

} // namespace Live
