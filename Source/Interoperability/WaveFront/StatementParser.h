#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"
#include "Core/Types/StringFormatter.h"
#include "Interoperability/WaveFront/Importer.h"

#include <cstdint>
#include <span>

namespace Interoperability::WaveFront {

/// The keyword of a line and what follows it.
using Tokens = Core::Types::Collections::ValBuffer<Core::Types::String>;

/// What OBJ and MTL have in common: each line is a statement that begins with a keyword and a blank.
template <typename Parser>
class StatementParser {
protected:
    using String = Core::Types::String;

    struct Statement {
        String prefix;
        uint32_t minTokens;
        uint32_t maxTokens;
        void (Parser::*read)(const Tokens& tokens);
        String problem;                       ///< Reported when the number of tokens is another.
        enum { Plain, Quotes } names = Plain; ///< Names in double quotes may hold blanks.
    };
    static constexpr uint32_t AnyNumber = UINT32_MAX;

    explicit StatementParser(Importer& importer) : importer_(importer) {}

    void ReadStatement(std::span<const Statement> statements, const String& line, uint32_t lineNumber) {
        lineNumber_ = lineNumber;
        for (const Statement& statement : statements) {
            if (!line.StartsWith(statement.prefix))
                continue;
            const Tokens tokens = line.Split(U" ", statement.names == Statement::Quotes, false);
            if (tokens.GetCount() < statement.minTokens || tokens.GetCount() > statement.maxTokens)
                Report(statement.problem);
            else
                (static_cast<Parser*>(this)->*statement.read)(tokens);
            return;
        }
    }

    void Report(const String& problem) {
        importer_.ReportProblem(Core::Types::Format(U"{0} statement on line {1}.", problem, lineNumber_));
    }

    Importer& importer_;

private:
    uint32_t lineNumber_ = 0;
};

} // namespace Interoperability::WaveFront
