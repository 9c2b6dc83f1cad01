// Follows the live links without a window, for tests and for developers.
//
//   Live [--settings FILE] [--project FILE]
//
// It prints a line for all that comes and goes, and for each change of levels:
//
//   + universe BSRE131/1 (sACN Universe 1)
//   BSRE131/1 live 255 128 64                the levels up to the last one that is not 0
//   - universe BSRE131/1
//
// A project follows the links as in the main window.
//
// Its input holds commands, one a line; "help" lists them. It ends with its input.

#include "Live/Command.h"
#include "Live/Program.h"
#include "Platform/Machine.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <map>
#include <optional>
#include <sstream>

#include <poll.h>
#include <unistd.h>

using namespace Live;

std::vector<Command>& Live::Commands() {
    static std::vector<Command> commands;
    return commands;
}

namespace {

const AddCommand help{{"help", "", 0, [](Program&, const Arguments&) {
                           for (const Command& command : Commands())
                               Print(command.name + " " + command.usage);
                       }}};

/// The program goes on while the next line isn't there. Nothing at the end.
std::optional<std::string> ReadLine(Program& program) {
    static std::string input;
    for (;;) {
        const size_t end = input.find('\n');
        if (end != input.npos) {
            const std::string line = input.substr(0, end);
            input.erase(0, end + 1);
            return line;
        }
        pollfd state{STDIN_FILENO, POLLIN, 0};
        while (poll(&state, 1, 0) == 0)
            program.Wait(1000 / 60);
        char bytes[4096];
        const ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
        if (count <= 0)
            return std::nullopt;
        input.append(bytes, static_cast<size_t>(count));
    }
}

void Run(Program& program, const std::string& line) {
    std::istringstream words(line);
    std::string name;
    if (!(words >> name))
        return;
    const Arguments arguments{std::istream_iterator<std::string>(words), {}};
    const auto command = std::ranges::find(Commands(), name, &Command::name);
    if (command == Commands().end()) {
        Print("! unknown: " + name);
        return;
    }
    if (arguments.size() < command->argumentCount ||
        arguments.size() > command->argumentCount + command->optionalCount) {
        Print("! " + name + " " + command->usage);
        return;
    }
    try {
        command->run(program, arguments);
    } catch (const std::exception& exception) {
        Print("! " + name + ": " + exception.what());
    }
}

} // namespace

int main(int count, char** arguments) {
    Platform::RaiseFileLimit();
    std::map<std::string, std::string> files{{"--settings", ""}, {"--project", ""}};
    for (int i = 1; i < count; i += 2) {
        if (i + 1 == count || !files.contains(arguments[i])) {
            Print("Live [--settings FILE] [--project FILE]");
            return 1;
        }
        files[arguments[i]] = arguments[i + 1];
    }
    Program program(files["--settings"]);
    try {
        if (!files["--project"].empty())
            program.OpenProject(files["--project"]);
    } catch (const std::exception& exception) {
        Print(exception.what());
        return 1;
    }
    while (const std::optional<std::string> line = ReadLine(program))
        Run(program, *line);
    return 0;
}
