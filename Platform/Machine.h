#pragma once

#include <string>

namespace Platform {

/// A text that tells this computer from all others. It is confidential: give others no more than a hash of
/// it. Empty when there is none.
std::string GetMachineId();

/// What this computer is called in its network: the first part, and no more than 15 bytes of it. Empty when
/// the system can't tell.
std::string GetComputerName();

/// What the user's locale is called for one category, for instance "LC_NUMERIC": "de_DE.UTF-8". Empty when
/// nothing names one.
std::string GetLocaleName(const char* category);

/// The program may open as many files and sockets as the system allows. Many systems begin with 1,024.
void RaiseFileLimit();

} // namespace Platform
