#pragma once

#include "Core/Cryptography/Blowfish.h"
#include "Core/Cryptography/Rijndael.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Communication::Providers {

/// Some makers encrypt the levels of their consoles, each with a key that only programs with a licence have.
class CITPDecryption {
public:
    /// By their numbers, of which 0 is none. Those that the user doesn't have are empty.
    using Keys = std::array<std::vector<uint8_t>, 12>;

    /// For what a console says it is; nothing when no such console is known.
    static std::optional<CITPDecryption> Find(const Core::Types::String& console, const Keys& keys);

    bool HasKey() const { return !isEncrypted_ || blowfish_ || rijndael_; }

    /// In place. False when they can't be read.
    [[nodiscard]] bool Decrypt(std::vector<uint8_t>& levels) const;

private:
    void DecryptBlowfish(std::vector<uint8_t>& levels) const;
    bool DecryptRijndael(std::vector<uint8_t>& levels) const;

    bool isEncrypted_ = false;
    std::unique_ptr<Core::Cryptography::Blowfish> blowfish_;
    Core::Types::Ref<Core::Cryptography::Rijndael> rijndael_;
};

} // namespace Communication::Providers
