/*
 * Starts Xvfb as a child process and stops it with the object. The server picks a free display
 * number itself and reports it through a pipe, so the constructor returns only when there is a
 * name to connect to.
 */
#pragma once

#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include <sys/wait.h>
#include <unistd.h>

/// An X server of the test's own that shows nothing to anybody.
class VirtualScreen {
public:
    /// Without one of the server's extensions, when one is named.
    explicit VirtualScreen(const char* missing = nullptr, int depth = 24) {
        int numbers[2];
        if (pipe(numbers) != 0)
            throw std::runtime_error("no pipe");
        const std::string picture = "2048x1200x" + std::to_string(depth);
        server_ = fork();
        if (server_ == 0) {
            // Without `missing`, the null in place of "-extension" already ends the list of
            // arguments.
            execlp("Xvfb", "Xvfb", "-noreset", "-nolisten", "tcp", "-screen", "0", picture.c_str(),
                   "-displayfd", std::to_string(numbers[1]).c_str(), missing ? "-extension" : nullptr,
                   missing, nullptr);
            _exit(1);
        }
        // With this end still open here, the read below would wait forever if the server died
        // without a number.
        close(numbers[1]);
        char number[16] = "";
        const ssize_t size = read(numbers[0], number, sizeof(number) - 1);
        close(numbers[0]);
        if (size <= 0)
            throw std::runtime_error("Xvfb did not start");
        name_ = ":" + std::to_string(std::atoi(number));
    }
    ~VirtualScreen() {
        kill(server_, SIGTERM);
        waitpid(server_, nullptr, 0);
    }
    // A copy would stop the same process twice.
    VirtualScreen(const VirtualScreen&) = delete;
    VirtualScreen& operator=(const VirtualScreen&) = delete;

    /// As in DISPLAY.
    const std::string& GetName() const { return name_; }

private:
    pid_t server_ = 0;
    std::string name_;
};
