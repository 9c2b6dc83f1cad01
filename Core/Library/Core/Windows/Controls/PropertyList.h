#pragma once

#include "Core/Types/Property.h"
#include "Core/Windows/Controls/ControlHost.h"

#include <memory>
#include <vector>

namespace Core::Windows::Controls {

class PropertyList;

class PropertyListHandler {
public:
    /// By the user. Null: a heading.
    virtual void OnPropertySelected(PropertyList& list, Types::Property* property) = 0;

protected:
    ~PropertyListHandler() = default;
};

/// Named values below headings: names on the left, values on the right. Enter and a double click edit a value
/// in place.
///
///     PropertyList* const list = PropertyList::Create(*this, nullptr);
///     list->AddHeading(GetPhrase(U"OptionsWindow", U"GeneralGrid"));
///     list->AddProperty(configuration.gridColor);
class PropertyList : public ControlHost,
                     private Types::Property::InlineEditingHost,
                     private Types::PropertyHandler {
public:
    static PropertyList* Create(const WindowHandle& parent, PropertyListHandler* handler);

    explicit PropertyList(PropertyListHandler* handler);
    ~PropertyList() override;

    // Rows stay as long as the list.

    void AddHeading(Types::String title);
    void AddProperty(Types::Property& property); ///< outlives the list
    void AddProperty(std::unique_ptr<Types::Property> property);

    void OnFocusChanged(Event& event) override;
    void OnDestroy(Event& event) override;
    intptr_t DefaultProcedure(const Message& message) override;

protected:
    WindowHandle MakeControl() override;

private:
    struct Item;

    Platform::Windows::Handle GetList() const { return GetControl().GetHandle(); }
    void Add(Item item);
    Types::Property* GetSelectedProperty() const; ///< null for a heading, or when nothing is selected

    void MeasureSoon();
    void Measure();
    void DrawRow(const Message& message) const;

    void EditSelected();
    Rectangle ShowValue();
    void FinishEdit();
    WindowHandle GetEditorParent() const override { return GetControl(); }
    void EditingEnded(Types::Property& property, bool isConfirmed) override;
    void PropertyRedraw(Types::Property&) override { GetControl().Repaint(); }
    void PropertyChanged(Types::Property&) override { MeasureSoon(); } ///< it may need more room

    PropertyListHandler* handler_;
    std::vector<std::unique_ptr<Item>> items_;
    Types::Property* edited_ = nullptr;

    // In pixels
    int32_t nameWidth_ = 0;
    int32_t valueWidth_ = 0;
    bool isMeasureOwed_ = false;
};

} // namespace Core::Windows::Controls
