#pragma once

#include "UI/Support/Commands/UserActionRegistry.h"

/// The keys that the user has given to commands, as far as they aren't the first ones. The file, in the
/// user's folder:
///
///   u32 count | record ...
///
/// A record is
///
///   u32 action | u8 kind | u32 key code or character | u32 modifiers
///
/// without the last two where the kind is 0, no keys. Integers are little-endian.
namespace UI::Support::KeyBindingsFile {

/// Takes what stands before the first damage. Actions that nobody knows any more are passed over.
void Load(const UserActionRegistry& registry);
/// When it can't be written, the old file stays.
void Save(const UserActionRegistry& registry);

} // namespace UI::Support::KeyBindingsFile
