/*
 * Puts a script called xdg-open first in PATH, lets ShowFolder find it, and waits for the file
 * with the arguments it got.
 */
#include "Platform/Folders.h"

#include "TemporaryFolder.h"
#include "Waiting.h"

#include <gtest/gtest.h>

using namespace Platform;

TEST(Folders, AreShownByTheDesktopsOwnProgram) {
    const TemporaryFolder folder;
    // The rename at the end keeps the waiting test from reading a file half written.
    folder.Write("xdg-open", "#!/bin/sh\nprintf '%s|%s' \"$1\" $# > " + folder / "new" + "; mv " +
                                 folder / "new" + ' ' + folder / "given");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", (folder.GetPath() + ":" + path).c_str(), 1);
    ShowFolder("/a folder; rm $HOME");
    setenv("PATH", path.c_str(), 1);
    EXPECT_TRUE(HappensSoon([&] { return folder.Read("given") != "(missing)"; }));
    EXPECT_EQ(folder.Read("given"), "/a folder; rm $HOME|1");
}
