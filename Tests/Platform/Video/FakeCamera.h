#pragma once

#include "TemporaryFolder.h"

#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <vector>

/// A video input device of the test. Its memory is a file; what the program wants of it besides ends here, as
/// long as the object lives.
class FakeCamera {
public:
    struct Format {
        uint32_t code;
        uint32_t width;
        uint32_t height;
        uint32_t stride;
    };

    explicit FakeCamera(std::vector<Format> formats);
    ~FakeCamera();
    FakeCamera(const FakeCamera&) = delete;
    FakeCamera& operator=(const FakeCamera&) = delete;

    const std::string& GetPath() const { return path_; }

    void Show(const std::string& frame); ///< the next one that it captures
    bool HasShownAll();
    void ChangeSignal(uint32_t width, uint32_t height, uint32_t stride);
    void Unplug();

    int Control(unsigned long request, void* argument); ///< 0, or an error number

private:
    int Dequeue(void* argument);

    TemporaryFolder folder_;
    std::string path_;
    std::mutex mutex_; ///< guards what follows
    std::vector<Format> formats_;
    std::deque<std::string> frames_;
    std::deque<uint32_t> buffers_; ///< those that the device has
    bool isChanged_ = false;
    bool isUnplugged_ = false;
    int64_t seconds_ = 1000;
};
