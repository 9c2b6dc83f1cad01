#pragma once

#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/UserAction.h"
#include "UI/Dialogs/Form.h"

namespace Interoperability::CSV {
struct MappingRegionRecord;
}
namespace Model::Base {
class MappingRegion;
class Project;
} // namespace Model::Base

namespace UI::Dialogs {

/// A table of the project's mapping regions, which also comes from files and goes to them. The project gets
/// what was done in it at the end, as one step.
class MappingRegionsDialog : public Form, private Core::Windows::Controls::PropertyTableHandler {
public:
    static void Run(const WindowHandle& owner, Model::Base::Project& project);

    explicit MappingRegionsDialog(Model::Base::Project& project);

    bool OnUserAction(Core::Windows::UserAction& action) override;
    void OnDestroy(Event& event) override;

private:
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using PropertyTableRow = Core::Windows::Controls::PropertyTableRow;
    using Record = Interoperability::CSV::MappingRegionRecord;
    using UserAction = Core::Windows::UserAction;
    class Row;

    static constexpr char32_t StateName[] = U"MappingRegionsDialogTableState";

    void Build(FormGroup& column) override;
    void Confirm() override;

    void SelectionChanged(PropertyTable& table) override;
    void CellEdited(PropertyTable& table, PropertyTableRow& row, int32_t column) override;

    /// They are selected then.
    void AddRows(const std::vector<Record>& records);
    std::vector<Record> GetSelectedRecords() const;
    void DeleteSelected();
    void Import();
    void Export();
    void ShowError(const String& action, const String& text) const;

    Model::Base::Project& project_;
    PropertyTable* table_ = nullptr;
    UserAction add_;
    UserAction delete_;
    UserAction duplicate_;
    UserAction import_;
    UserAction export_;
};

} // namespace UI::Dialogs
