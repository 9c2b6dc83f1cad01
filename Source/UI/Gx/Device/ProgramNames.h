#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace UI::Gx {

enum class ProgramKind : uint32_t { Vertex = 1, Fragment = 2 };

/// The part of a program's name that stands for its defines. Their order counts; empty ones don't.
uint32_t HashDefines(const std::vector<const char*>& defines);

/// Where a program lies in the asset pack. No list of defines and an empty one are different programs.
std::string GetProgramItem(ProgramKind kind, const std::string& name,
                           const std::vector<const char*>* defines);

} // namespace UI::Gx
