// Turns the list of shader programs into items of the asset pack, and checks each program first.
//
//   Shaders <folder of Programs.txt and Source> <folder of the pack's items> <work folder>
//
// An item is a short text that defines what its variant defines and includes its source. The work folder
// keeps what has passed the check, so only programs whose text has changed are checked again.
#include "Platform/Gx/ShaderSource.h"
#include "Shaders/Manifest.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>

namespace {

namespace fs = std::filesystem;

bool Read(const fs::path& path, std::string& text) {
    std::ifstream file(path, std::ios::binary);
    text.assign(std::istreambuf_iterator<char>(file), {});
    return file.is_open();
}

/// Leaves an equal file alone, so that nothing that depends on it is built again.
void Write(const fs::path& path, const std::string& text) {
    std::string old;
    if (Read(path, old) && old == text)
        return;
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
}

struct Shader {
    const Manifest::Program* program;
    Platform::Gx::ShaderSource source;
};

class Checker {
public:
    Checker(fs::path sources, fs::path work) : sources_(std::move(sources)), work_(std::move(work)) {
        fs::remove_all(work_ / "new");
        fs::create_directories(work_ / "new");
        fs::create_directories(work_ / "checked");
    }

    void Add(const Manifest::Program& program, const std::string& text) {
        Platform::Gx::ShaderSource source(text, [this](const std::string& name, std::string& content) {
            // "Gx/Source/…" in the pack
            return name.starts_with("Gx/") && Read(sources_ / name.substr(3), content);
        });
        if (!source.missing.empty()) {
            Report(program.GetTitle() + ": there is no " + source.missing);
            return;
        }
        const std::string name = fs::path(program.GetItem()).stem().string() +
                                 (program.kind == UI::Gx::ProgramKind::Vertex ? ".vert" : ".frag");
        names_.insert(name);
        std::string checked;
        if (Read(work_ / "checked" / name, checked) && checked == source.text)
            return;
        Write(work_ / "new" / name, source.text);
        shaders_.emplace(name, Shader{&program, std::move(source)});
    }

    /// One call for all: starting the compiler takes longer than a hundred small programs.
    void Run() {
        if (!shaders_.empty()) {
            setenv("FOLDER", (work_ / "new").c_str(), true);
            FILE* output = popen("cd \"$FOLDER\" && ls | xargs glslangValidator 2>&1", "r");
            if (!output)
                throw std::runtime_error("can't start the compiler");
            Listen(output);
            if (pclose(output) != 0 && failed_.empty())
                throw std::runtime_error("the compiler failed: is glslangValidator installed?");
        }
        for (const auto& [name, shader] : shaders_) {
            if (!failed_.contains(name))
                fs::rename(work_ / "new" / name, work_ / "checked" / name);
        }
        for (const fs::directory_entry& entry : fs::directory_iterator(work_ / "checked")) {
            if (!names_.contains(entry.path().filename().string()))
                fs::remove(entry);
        }
    }

    void Report(const std::string& problem) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        ok_ = false;
    }

    bool IsOk() const { return ok_; }

private:
    /// The name of each file, and below it "ERROR: <number of the source>:<line>: <message>".
    void Listen(FILE* output) {
        static const std::regex message(R"(ERROR: (\d+):(\d+): (.*))");
        std::string name;
        char buffer[4096];
        while (std::fgets(buffer, sizeof(buffer), output)) {
            std::string line = buffer;
            line.erase(line.find_last_not_of(" \r\n") + 1);
            std::smatch match;
            if (shaders_.contains(line)) {
                name = line;
            } else if (std::regex_match(line, match, message) && !name.empty()) {
                ReportMessage(name, std::stoul(match[1]), match[2], match[3]);
            } else if (line.starts_with("ERROR") && !failed_.contains(name)) {
                failed_.insert(name);
                Report(name + ": " + line);
            }
        }
    }

    void ReportMessage(const std::string& name, size_t number, const std::string& line,
                       const std::string& message) {
        failed_.insert(name);
        if (message.starts_with("'' :")) // only says that there were others
            return;
        const Shader& shader = shaders_.at(name);
        const std::string file = number < shader.source.files.size() ? shader.source.files[number] : "";
        Report("Resources/" + (file.empty() ? "Gx/Programs.txt" : file) + ":" + line + ": error: " + message +
               " [" + shader.program->GetTitle() + "]");
    }

    const fs::path sources_;
    const fs::path work_;
    std::set<std::string> names_;
    std::map<std::string, Shader> shaders_; ///< to be checked, by the name of their file
    std::set<std::string> failed_;
    bool ok_ = true;
};

bool Build(const fs::path& sources, const fs::path& items, const fs::path& work) {
    std::string text;
    if (!Read(sources / "Programs.txt", text))
        throw std::runtime_error("there is no list of programs");
    const Manifest manifest(text);
    Checker checker(sources, work);
    std::map<std::string, std::string> contents;
    for (const Manifest::Program& program : manifest.GetPrograms()) {
        std::string& content = contents[program.GetItem()];
        if (!content.empty()) {
            checker.Report(program.GetTitle() + ": another variant has the same name, " + program.GetItem());
            continue;
        }
        for (const std::string& define : program.defines)
            content += "#define " + define + " 1\n";
        content += "#include \"Gx/Source/" + program.file + "\"\n";
        checker.Add(program, content);
    }
    checker.Run();
    if (!checker.IsOk())
        return false;
    for (const auto& [item, content] : contents)
        Write(items / item, content);
    for (const fs::directory_entry& entry : fs::directory_iterator(items / "Gx/Shaders")) {
        if (!contents.contains("Gx/Shaders/" + entry.path().filename().string()))
            fs::remove(entry);
    }
    return true;
}

} // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Shaders <sources> <items> <work folder>\n");
        return 2;
    }
    try {
        return Build(arguments[1], arguments[2], arguments[3]) ? 0 : 1;
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "Resources/Gx/Programs.txt: %s\n", problem.what());
        return 1;
    }
}
