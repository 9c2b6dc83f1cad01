/*
 * Gives font tests a started font library, the resources of the asset pack and helpers that make
 * faces from system files or from bytes in memory. The constructor starts the library and then the
 * resources, and the destructor ends them in reverse. Faces and lists made by a test should go
 * before the fixture does.
 */
#pragma once

#include "Assets/Pack.h"
#include "Core/FontList.h"
#include "Core/Resource.h"

#include <gtest/gtest.h>

#include <initializer_list>
#include <memory>
#include <string>

#include <hb.h>

/// Runs with the font library and the fonts of the asset pack.
class FontFixture : public testing::Test {
protected:
    using Blob = std::unique_ptr<hb_blob_t, Core::HarfBuzzDeleter>;

    static inline const std::string SystemFonts = "/usr/share/fonts/truetype/noto/";

    FontFixture() {
        EXPECT_TRUE(Core::FreeTypeFace::StartLibrary());
        EXPECT_TRUE(Core::Resource::Initialize(Assets::Pack()));
    }

    ~FontFixture() override {
        // Resources go first, while the font library that was started before them is still there.
        Core::Resource::Shutdown();
        Core::FreeTypeFace::StopLibrary();
    }

    static Blob LoadFile(const std::string& name) {
        // HarfBuzz gives its empty blob, not null, for a file it cannot read, so the failure shows
        // only when a face is made from it.
        return Blob(hb_blob_create_from_file((SystemFonts + name).c_str()));
    }

    /// The bytes are copied.
    static Blob MakeBlob(const std::string& bytes) {
        return Blob(hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()),
                                   HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr));
    }

    static Core::Types::Ref<Core::FreeTypeFace> Open(const std::string& name) {
        // The blob is released at the end of this statement, so the face has to hold its own
        // reference to the bytes.
        return Core::FreeTypeFace::CreateFromBlob(LoadFile(name).get(), Core::Types::String::FromUtf8(name));
    }

    /// A list of files of the system, each with the scripts of its characters.
    static Core::Types::Ref<Core::FontList> MakeList(std::initializer_list<const char*> names) {
        const auto list = Core::Types::MakeRef<Core::FontList>();
        for (const char* name : names) {
            const auto face = Open(name);
            EXPECT_TRUE(face) << name;
            // Has to come before the face is added, since it works out the scripts from the
            // characters.
            face->Finish();
            list->Add(face, 1);
        }
        return list;
    }
};
