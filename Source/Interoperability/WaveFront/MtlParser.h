#pragma once

#include "Interoperability/WaveFront/StatementParser.h"

#include <deque>

namespace Interoperability::WaveFront {

/// Understands the lines of one material library.
class MtlParser : private StatementParser<MtlParser> {
public:
    using String = Core::Types::String;
    using Material = Importer::Material;

    /// The new materials go to the end of the list.
    MtlParser(Importer& importer, const String& directory, std::deque<Material>& materials)
        : StatementParser(importer), directory_(directory), materials_(materials) {}

    void ReadLine(const String& line, uint32_t number);

private:
    friend class StatementParser<MtlParser>;

    void AddMaterial(const Tokens& tokens);
    void ReadAmbient(const Tokens& tokens);
    void ReadDiffuse(const Tokens& tokens);
    void ReadSpecular(const Tokens& tokens);
    void ReadColor(const Tokens& tokens, Core::Types::Color Material::*color, const String& problem);
    void ReadTexture(const Tokens& tokens);
    void LoadTexture(String name);

    const String directory_;
    std::deque<Material>& materials_;
    Material* material_ = nullptr; ///< What the statements are about.
};

} // namespace Interoperability::WaveFront
