#pragma once

#include "Platform/Gx/WindowPresenter.h"

struct _XDisplay;
struct _XGC;
struct _XImage;

namespace Platform::Gx {

/// Reads the texture into memory that the display shares.
class SharedMemoryPresenter : public WindowPresenter {
public:
    /// None for a display on another machine, or with other pixels than blue, green, red and a spare byte.
    static std::unique_ptr<SharedMemoryPresenter> Create(Device& device, uintptr_t window);
    ~SharedMemoryPresenter() override;

    bool Present(Texture& texture) override;
    bool IsReading() const override { return true; }

private:
    struct Segment;

    SharedMemoryPresenter(Device& device, _XDisplay* display, uintptr_t window);
    bool Resize(uint32_t width, uint32_t height);
    void Release();

    Device& device_;
    _XDisplay* display_;
    uintptr_t window_;
    _XGC* context_ = nullptr;
    _XImage* image_ = nullptr;
    std::unique_ptr<Segment> segment_;
};

} // namespace Platform::Gx
