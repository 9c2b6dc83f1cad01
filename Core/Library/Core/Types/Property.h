#pragma once

#include "Core/Preferences.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Windows/PaintContext.h"

namespace Core::Types {

class Property;

/// Watches properties. It may remove itself, other handlers and the property while it is told.
class PropertyHandler {
public:
    virtual void PropertyRedraw(Property& /*property*/) {} ///< it looks different, its value is the same
    virtual void PropertyChanged(Property& property) = 0;

protected:
    ~PropertyHandler() = default;
};

/// A setting: a named value that shows itself in a table or list, edits itself there, saves itself, and tells
/// who watches it.
///
///     IntProperty port(GetPhrase(U"Communication", U"Port"), 24002, 1, 65535, this);
///     port.LoadFrom(preferences, U"Port");  // tells nobody
///     port.SetValue(70000);                 // 65535; this->PropertyChanged(port)
///
/// For the main thread. An owner that reads the value on another one sees to it that nobody edits it
/// meanwhile.
class Property : public Destructable {
public:
    using PaintContext = Windows::PaintContext;
    using Rectangle = Windows::Rectangle;

    /// The table or list in which a property opens its editor.
    class InlineEditingHost {
    public:
        virtual Windows::WindowHandle GetEditorParent() const = 0;
        /// The property has closed its editor, and forgotten it. Confirmed: the user has typed or picked a
        /// value, maybe the old one.
        virtual void EditingEnded(Property& property, bool isConfirmed) = 0;

    protected:
        ~InlineEditingHost() = default;
    };

    explicit Property(String name, PropertyHandler* handler = nullptr, bool isReadOnly = false);
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;

    const String& GetName() const { return name_; }
    bool IsReadOnly() const { return isReadOnly_; } ///< hosts show it in grey and don't edit it

    /// Handlers are told in the order in which they were added, once for each time. They are not owned:
    /// remove them before they go.
    void AddHandler(PropertyHandler& handler) { handlers_.AddUnowned(&handler); }
    void RemoveHandler(PropertyHandler& handler) { handlers_.Remove(&handler); }

    // What hosts ask for

    virtual int32_t MeasureValue(PaintContext& context) const = 0; ///< the width that it needs, in pixels
    virtual void DrawValue(PaintContext& /*context*/, const Rectangle& /*cell*/) const {}
    /// The other one is of the same kind. -1, 0 or 1.
    virtual int Compare(const Property& /*other*/) const { return 0; }

    /// False: no editor is open afterwards. Either it can't be edited here, or all is done already.
    virtual bool BeginEdit(InlineEditingHost& /*host*/, const Rectangle& /*cell*/) { return false; }
    /// Closes the editor without taking what is in it. Nothing when none is open.
    virtual void EndEdit() {}

    // False: it failed, or this kind isn't kept. Loading tells nobody; when it fails, the value stays.

    virtual bool SaveTo(Preferences& /*preferences*/, const String& /*key*/) const { return false; }
    virtual bool LoadFrom(const Preferences& /*preferences*/, const String& /*key*/) { return false; }

protected:
    // Whoever is told may delete the property: return at once.

    void TellChanged();
    void TellRedraw();

private:
    Collections::PtrList<PropertyHandler> handlers_;
    String name_;
    bool isReadOnly_;
};

} // namespace Core::Types
