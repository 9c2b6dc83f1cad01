#include "DemoProject/Arena.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Project/Project.h"
#include "ProjectFileWriter.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

using Model::Base::Project;

namespace {

std::unique_ptr<Project> Create(const char* kind) {
    const std::string_view name = kind;
    if (name == "demo")
        return DemoProjects::CreateDemo();
    if (name == "smallest")
        return DemoProjects::CreateSmallest();
    if (name == "collection")
        return DemoProjects::CreateCollection(DemoProjects::GetRows());
    for (const CollectionRow& row : DemoProjects::GetRows()) {
        if (name == std::string("collection/") + row.name)
            return DemoProjects::CreateCollection({&row, 1});
    }
    if (name.starts_with("arena/"))
        return Arena::Create(static_cast<uint32_t>(std::atoi(kind + 6)));
    const auto objects = static_cast<uint32_t>(std::max(std::atoi(kind), 0));
    return objects > 0 ? DemoProjects::CreateLarge(objects, objects / 10) : nullptr;
}

} // namespace

/// DemoProject file [kind [version]]: the kind is "demo", "smallest", "collection", "collection/" and the
/// name of a row, "arena/" and a number of lamps, or a number of objects, for every ten of which there is a
/// moving head, too.
int main(int count, char** arguments) {
    const std::unique_ptr<Project> project = count > 1 ? Create(count > 2 ? arguments[2] : "demo") : nullptr;
    if (!project) {
        std::fprintf(
            stderr,
            "DemoProject file [demo|smallest|collection[/row]|arena/lamps|number of objects [version]]\n");
        return 2;
    }
    Model::Base::ProjectSerializationContext context(
        count > 3 ? static_cast<uint32_t>(std::strtoul(arguments[3], nullptr, 10))
                  : Model::Base::ProjectStream::NewestVersion);
    context.machine = 0; // No computer's: two runs give the same file.
    const ProjectFileWriter::Bytes bytes = ProjectFileWriter::GetBytes(*project, context);
    if (!bytes.IsEmpty() && ProjectFileWriter::Save(Core::Types::String::FromUtf8(arguments[1]), bytes))
        return 0;
    std::fprintf(stderr, "%s can't be written.\n", arguments[1]);
    return 1;
}
