#include "Application/CommandLine.h"
#include "Application/Trelvan.h"
#include "Assets/Pack.h"
#include "Platform/Machine.h"

#include <csignal>

using namespace Application;

namespace {

constexpr int NothingStarted = 1;

int RunMainLoop(Core::Process& process) {
    int exitCode = UI::ExitCode::Ended;
    Core::RunAtFixedRate(process.GetFramesPerSecond(), [&] {
        const std::optional<int> quit = Core::Windows::RunMainLoopStep();
        exitCode = quit.value_or(exitCode);
        return !quit;
    });
    return exitCode;
}

} // namespace

/// Global locks go when this returns, so whatever was started has ended before.
int main(int count, char** arguments) {
    Platform::RaiseFileLimit();    // each laser projector takes 20 sockets
    std::signal(SIGPIPE, SIG_IGN); // a peer that hangs up is a failed send
    const CommandLine line = CommandLine::Parse(CommandLine::Join({arguments, static_cast<size_t>(count)}));
    if (line.generateData)
        return NothingStarted;
    if (!Trelvan::Startup(Assets::Pack(), line.applicationDirectory)) {
        Trelvan::Shutdown();
        return UI::ExitCode::FailedStart;
    }
    Trelvan& program = *Trelvan::GetInstance();
    program.Start(0, line.file);
    const int exitCode = RunMainLoop(program);
    program.Exit();
    return exitCode;
}
