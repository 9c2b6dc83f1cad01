#pragma once

#include "Gallery/Page.h"

namespace Gallery {

/// Opens a window with a tab for each page, and runs until it is closed. Gives the exit code.
int Browse(const Page& first);

} // namespace Gallery
