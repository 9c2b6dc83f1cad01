/*
 * Owns a configuration together with the translator it is built on, and lends it out by
 * conversion, `*` or `->`. The operators are const but give a configuration that can be changed,
 * so a test can still set options on a const object.
 */
#pragma once

#include "Application/Options/Configuration.h"
#include "Application/Options/Translator.h"

#include <memory>
#include <string_view>

/// The options of a user who never changed one, for tests and tools. Nothing is read or written.
class DefaultConfiguration {
public:
    using Translator = Application::Translator;

    operator const Application::Configuration&() const { return *configuration_; }
    Application::Configuration& operator*() const { return *configuration_; }
    const Application::Configuration* operator->() const { return configuration_.get(); }

    /// Without a phrase.
    static std::unique_ptr<Translator> CreateTranslator() {
        // The ISO code has to match the one asked of `Create` below.
        constexpr std::string_view file = "Language English\nISO en\nVersion 1\nWarnings 0\nAuthor A\n";
        Translator::Languages languages;
        languages.push_back(
            Translator::Language::Parse({reinterpret_cast<const uint8_t*>(file.data()), file.size()}));
        return Translator::Create(std::move(languages), U"en", nullptr);
    }

private:
    // Must stay above `configuration_`, which is made from it and has to be destroyed first.
    const std::unique_ptr<Translator> translator_ = CreateTranslator();
    const std::unique_ptr<Application::Configuration> configuration_ =
        std::make_unique<Application::Configuration>(*translator_, nullptr);
};
