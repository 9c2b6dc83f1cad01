/*
 * Carries the user's own key bindings between the action registry and a small binary file. `Save`
 * writes just the actions that report themselves as rebound, and `Load` leaves an action without a
 * record as it is. `Read` and `Write` must agree field by field, since a record has no length by
 * which a reader could skip it.
 */
#include "UI/Support/Commands/KeyBindingsFile.h"

#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/Process.h"

#include <algorithm>
#include <tuple>

namespace UI::Support::KeyBindingsFile {

using Core::Types::String;
using Core::Windows::KeyBinding;
using Action = ManagedUserAction;
using Kind = KeyBinding::Kind;

namespace {

struct Record {
    uint32_t action = 0;
    KeyBinding binding;
};

/// False: the file ends here, or makes no sense from here on.
bool Read(Core::IO::StreamReader& reader, Record& record) {
    record.action = reader.Read<uint32_t>();
    record.binding = {};
    const auto kind = static_cast<Kind>(reader.Read<uint8_t>());
    // A valid record, too: the action has no keys, and the record ends after five bytes.
    if (kind == Kind::None)
        return !reader.IsFailed();
    const auto code = reader.Read<uint32_t>();
    const auto modifiers = reader.Read<uint32_t>();
    record.binding =
        kind == Kind::Key ? KeyBinding::FromKey(code, modifiers) : KeyBinding::FromCharacter(code, modifiers);
    // A kind beyond `Character` has been read as a character up to here. The record is refused
    // now, and reading ends, as nobody knows how long it really is.
    return !reader.IsFailed() && kind <= Kind::Character;
}

void Write(Core::IO::StreamWriter& writer, const Action& action) {
    const KeyBinding& binding = action.binding;
    writer.Write<uint32_t>(action.id);
    writer.Write<uint8_t>(static_cast<uint8_t>(binding.kind));
    if (binding.kind == Kind::None)
        return;
    writer.Write<uint32_t>(binding.kind == Kind::Key ? binding.keyCode : binding.character);
    writer.Write<uint32_t>(binding.modifiers);
}

/// Null when there is no such folder.
String GetPath(bool create) {
    const String folder = Core::Process::GetUserDataFolder(U"Trelvan 2024", create);
    return folder.IsNull() ? String() : folder + U"/KeyBindings.cnf";
}

} // namespace

void Load(const UserActionRegistry& registry) {
    Core::IO::File file(GetPath(false));
    Core::IO::FileStreamReader reader(file);
    // Their number bounds the loop below: with 200 actions, a count of 4000000000 still gives 200
    // rounds at most, and the first record that fails ends it sooner.
    const std::vector<Action*>& actions = registry.GetAll();
    Record record;
    // A damaged file may hold any number of them.
    for (size_t count = std::min<size_t>(reader.Read<uint32_t>(), actions.size());
         count > 0 && Read(reader, record); --count) {
        const auto action = std::ranges::find(actions, record.action, &Action::id);
        if (action != actions.end())
            (*action)->Bind(record.binding);
    }
}

void Save(const UserActionRegistry& registry) {
    const String path = GetPath(true);
    if (path.IsNull())
        return;
    // Collected before writing, because the count stands in front of the records.
    std::vector<const Action*> rebound;
    std::ranges::copy_if(registry.GetAll(), std::back_inserter(rebound), &Action::IsRebound);
    std::ignore = Core::IO::FileStreamWriter::Replace(path, [&](Core::IO::StreamWriter& writer) {
        writer.Write<uint32_t>(static_cast<uint32_t>(rebound.size()));
        for (const Action* const action : rebound)
            Write(writer, *action);
    });
}

} // namespace UI::Support::KeyBindingsFile
