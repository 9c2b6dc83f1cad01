/*
 * Parses the list of shader programs and turns each program line into one entry for every
 * combination of its defines. The constructor feeds the text line by line to ReadLine, which
 * either stores a named choice or adds programs. Methods that call each other read the words of a
 * line and build the lists of defines, sharing the current line, the position in it and its
 * number. A choice is expanded where it is used, so it must be defined on an earlier line.
 */
#pragma once

#include "UI/Gx/Device/ProgramNames.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

/// The list of shader programs. Resources/Gx/Programs.txt explains how it is written.
class Manifest {
public:
    struct Program {
        std::string name;
        std::string file;
        std::string vertexProgram; ///< that a fragment program is drawn with
        UI::Gx::ProgramKind kind = UI::Gx::ProgramKind::Vertex;
        std::vector<std::string> defines;

        // The pointers lead into the strings of this program, so they are good only while it lives
        // and its defines stay unchanged.
        std::vector<const char*> GetDefines() const {
            std::vector<const char*> pointers;
            for (const std::string& define : defines)
                pointers.push_back(define.c_str());
            return pointers;
        }
        std::string GetItem() const {
            // A program without defines passes null instead of an empty list.
            const std::vector<const char*> pointers = GetDefines();
            return UI::Gx::GetProgramItem(kind, name, pointers.empty() ? nullptr : &pointers);
        }
        /// For messages.
        std::string GetTitle() const {
            std::string title = name;
            for (const std::string& define : defines)
                title += " " + define;
            return title;
        }
    };

    /// Throws std::runtime_error, with the number of the line.
    explicit Manifest(const std::string& text) {
        size_t number = 1;
        for (size_t start = 0; start < text.size(); ++number) {
            // Without a final line break the last line ends at the end of the text, and start then
            // lies behind it, which ends the loop.
            const size_t end = std::min(text.find('\n', start), text.size());
            ReadLine(text.substr(start, end - start), number);
            start = end + 1;
        }
    }

    /// Every variant of every program.
    const std::vector<Program>& GetPrograms() const { return programs_; }

    /// The variant that the fragment program is drawn with: it shares the defines that both know, and takes
    /// the first of each choice for the rest. None when the list lacks it.
    const Program* FindVertexProgram(const Program& fragment) const {
        const Program* best = nullptr;
        // Less than any count, so that a variant that shares nothing can still be chosen.
        int64_t most = -1;
        for (const Program& program : programs_) {
            if (program.kind != UI::Gx::ProgramKind::Vertex || program.name != fragment.vertexProgram)
                continue;
            const auto& known = fragment.defines;
            const int64_t shared = std::ranges::count_if(program.defines, [&](const auto& define) {
                return std::ranges::find(known, define) != known.end();
            });
            // A tie keeps the earlier variant, so the order of expansion matters. For a fragment
            // program with A, the variants {B}, {A} and {A, C} share 0, 1 and 1 defines, and {A}
            // is taken.
            if (shared > most) {
                best = &program;
                most = shared;
            }
        }
        return best;
    }

private:
    /// Lists of defines to choose from.
    using Choice = std::vector<std::vector<std::string>>;

    void ReadLine(const std::string& line, size_t number) {
        // Everything from # on is dropped. A line without it stays whole, since substr accepts
        // npos as a length.
        line_ = line.substr(0, line.find('#'));
        position_ = 0;
        number_ = number;
        const std::string first = ReadWord();
        if (first.empty())
            return;
        if (first[0] == '$') {
            if (ReadWord() != "=")
                Fail("a choice needs a =");
            // The right side is read before the entry is made, so a choice that names itself in
            // its first definition fails as unknown.
            choices_[first] = ReadAlternatives();
        } else {
            ReadProgram(first);
        }
        // Catches what stops ReadProduct early, such as a ) without its partner or a | outside
        // parentheses on a program line.
        if (!ReadWord().empty())
            Fail("more than expected at the end");
    }

    void ReadProgram(const std::string& stage) {
        if (stage != "vertex" && stage != "fragment")
            Fail("a line begins with vertex, fragment or a choice");
        Program program;
        program.kind = stage == "vertex" ? UI::Gx::ProgramKind::Vertex : UI::Gx::ProgramKind::Fragment;
        program.name = ReadWord();
        program.file = ReadWord();
        if (program.kind == UI::Gx::ProgramKind::Fragment)
            program.vertexProgram = ReadWord();
        // ReadWord gives an empty string at the end of the line, so checking the last words covers
        // the earlier ones too.
        if (program.file.empty() ||
            (program.kind == UI::Gx::ProgramKind::Fragment && program.vertexProgram.empty()))
            Fail("a program needs a name and a file, and a fragment program its vertex program");
        // A line without defines still adds one program, because the product of nothing is one
        // empty list.
        for (const std::vector<std::string>& defines : ReadProduct()) {
            program.defines = defines;
            programs_.push_back(program);
        }
    }

    // Puts the lists of all alternatives one after another. An empty alternative counts: "A |"
    // gives {A} and {}, thus a variant with A and one without.
    Choice ReadAlternatives() {
        Choice choice = ReadProduct();
        while (PeekWord() == "|") {
            ReadWord();
            const Choice more = ReadProduct();
            choice.insert(choice.end(), more.begin(), more.end());
        }
        return choice;
    }

    // Combines each list so far with each list of the next factor, the last factor changing
    // fastest: "(A | B) (C |)" gives {A, C}, {A}, {B, C}, {B}.
    Choice ReadProduct() {
        // One empty list, not none: with none, nothing could be multiplied and the result would
        // stay empty.
        Choice product{{}};
        for (std::string word = PeekWord(); !word.empty() && word != "|" && word != ")"; word = PeekWord()) {
            Choice multiplied;
            const Choice factor = ReadFactor();
            for (const auto& left : product) {
                for (const auto& right : factor) {
                    multiplied.push_back(left);
                    multiplied.back().insert(multiplied.back().end(), right.begin(), right.end());
                }
            }
            product = std::move(multiplied);
        }
        return product;
    }

    // Needs a word to be there, which ReadProduct has made sure of by peeking; word[0] relies on
    // it.
    Choice ReadFactor() {
        const std::string word = ReadWord();
        if (word == "(") {
            const Choice choice = ReadAlternatives();
            if (ReadWord() != ")")
                Fail("a ) is missing");
            return choice;
        }
        if (word[0] != '$')
            return {{word}};
        const auto choice = choices_.find(word);
        if (choice == choices_.end())
            Fail("there is no choice " + word);
        return choice->second;
    }

    std::string PeekWord() {
        const size_t position = position_;
        const std::string word = ReadWord();
        position_ = position;
        return word;
    }

    // A mark is a word of its own even without spaces around it, so "A|B" gives A, | and B. At the
    // end of the line the result is empty, and callers take that as the end.
    std::string ReadWord() {
        while (position_ < line_.size() && std::isspace(static_cast<unsigned char>(line_[position_])))
            ++position_;
        const size_t start = position_;
        const auto isMark = [this] {
            return std::string("()|=").find(line_[position_]) != std::string::npos;
        };
        if (position_ < line_.size() && isMark())
            return line_.substr(position_++, 1);
        while (position_ < line_.size() && !isMark() &&
               !std::isspace(static_cast<unsigned char>(line_[position_])))
            ++position_;
        return line_.substr(start, position_ - start);
    }

    [[noreturn]] void Fail(const std::string& problem) const {
        throw std::runtime_error("line " + std::to_string(number_) + ": " + problem);
    }

    std::vector<Program> programs_;
    // By name, including the $.
    std::map<std::string, Choice> choices_;
    std::string line_;
    size_t position_ = 0;
    size_t number_ = 0;
};
