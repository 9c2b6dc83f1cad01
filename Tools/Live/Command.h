#pragma once

#include <string>
#include <vector>

namespace Live {

class Program;

/// A line of input begins with the name of one. To add one, define it in a source file of its own or of its
/// theme:
///
///     const AddCommand wait{{"wait", "MILLISECONDS", 1, [](Program& program, const Arguments& arguments) {
///                                program.Wait(std::stoul(arguments[0]));
///                            }}};
///
/// An exception says what is wrong with the arguments.
struct Command {
    using Arguments = std::vector<std::string>;

    std::string name;
    std::string usage; ///< its arguments, for people
    size_t argumentCount = 0;
    void (*run)(Program& program, const Arguments& arguments) = nullptr;
    size_t optionalCount = 0; ///< arguments that may follow
};

using Arguments = Command::Arguments;

std::vector<Command>& Commands();

struct AddCommand {
    explicit AddCommand(Command command) { Commands().push_back(std::move(command)); }
};

} // namespace Live
