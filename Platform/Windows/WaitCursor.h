#pragma once

namespace Platform::Windows {

/// As long as it lives, the cursor says that the program is busy.
class WaitCursor {
public:
    WaitCursor();
    ~WaitCursor();
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
};

} // namespace Platform::Windows
