/*
 * Edits the project's mapping regions on copies: each table row holds the values of one region in
 * properties of its own, tied to it by identity, so the project stays as it is until the user
 * confirms. Adding, duplicating and importing all pass plain records to AddRows, which completes
 * them and makes rows with new identities. Confirm then compares rows and regions by identity
 * within one transaction: missing regions are created, differing values written, and regions
 * without a row removed. The layout of the table takes another way, through the project's UI
 * settings, read in Build and saved in OnDestroy.
 */
#include "UI/Dialogs/MappingRegionsDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/MessageBox.h"
#include "Interoperability/CSV/MappingRegions.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Platform/Windows/WaitCursor.h"
#include "UI/Support/Tables/TableState.h"

#include <algorithm>

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::IntProperty;
using Core::Types::Property;
using Core::Types::StringProperty;
using Core::Types::Uuid;
using Core::Windows::Controls::ListEditButtons;
using Interoperability::CSV::ImportResult;
using Interoperability::CSV::MappingRegionRecord;
using Interoperability::CSV::TableFormat;
using Model::Base::MappingRegion;
using Support::TableState;
namespace FileRequest = Core::Windows::Dialogs::FileRequest;

namespace {

// Upper limit of every number cell. The lower one differs by column and stands in Numbers.
constexpr int32_t Maximum = 10000;

/// The columns behind the name.
constexpr struct Number {
    // Entry i of Numbers belongs to table column i + 1, as column 0 is the name. The order must
    // therefore match the columns set in Build: yOffset is entry 3 and column 4.
    Model::Base::DocumentProperty<int32_t> MappingRegion::*property;
    uint32_t MappingRegionRecord::*value;
    // Sizes start at 1 and offsets at 0. It limits the cell, and Complete takes what is below it
    // as missing.
    int32_t minimum;
    // Complete puts this in place of a value below the minimum.
    uint32_t initial;
} Numbers[] = {{&MappingRegion::resolutionWidth, &MappingRegionRecord::resolutionWidth, 1, 1920},
               {&MappingRegion::resolutionHeight, &MappingRegionRecord::resolutionHeight, 1, 1080},
               {&MappingRegion::xOffset, &MappingRegionRecord::xOffset, 0, 0},
               {&MappingRegion::yOffset, &MappingRegionRecord::yOffset, 0, 0},
               {&MappingRegion::width, &MappingRegionRecord::width, 1, 1920},
               {&MappingRegion::height, &MappingRegionRecord::height, 1, 1080}};

MappingRegionRecord ReadRegion(const MappingRegion& region) {
    MappingRegionRecord record{.name = region.name.Get()};
    for (const Number& number : Numbers)
        record.*number.value = static_cast<uint32_t>((region.*number.property).Get());
    return record;
}

// Leaves a property alone when it has the value already, so confirming without edits sets nothing
// in the regions that were there.
template <typename T>
void SetChanged(Model::Base::DocumentProperty<T>& property, const T& value) {
    if (!(property.Get() == value))
        property.Set(value, true);
}

// Counterpart of ReadRegion. It changes the document, so Confirm calls it while holding the write
// transaction.
void WriteRegion(MappingRegion& region, const MappingRegionRecord& record) {
    SetChanged(region.name, record.name);
    for (const Number& number : Numbers)
        SetChanged(region.*number.property, static_cast<int32_t>(record.*number.value));
}

/// What a new region lacks is as if it covered all of the picture.
MappingRegionRecord Complete(MappingRegionRecord record) {
    // Only a null name gets the default phrase. Copies of rows bring the name they had.
    if (record.name.IsNull())
        record.name = GetPhrase(U"MappingRegionsDialog", U"NewRegionName");
    for (const Number& number : Numbers) {
        uint32_t& value = record.*number.value;
        // The cast makes negative numbers visible again: 4294967295 is read as -1, which is below
        // 0, so an xOffset becomes 0. A width of 0 is below 1 and becomes 1920.
        if (static_cast<int32_t>(value) < number.minimum) // Files may have negative ones.
            value = number.initial;
    }
    return record;
}

} // namespace

// One region as the table edits it. The row owns its properties and gives the table plain pointers
// to them, so they last as long as the row.
class MappingRegionsDialog::Row : public PropertyTableRow {
public:
    // Fills numbers_ in the order of Numbers. GetRecord and GetNumber find a value by that
    // position alone.
    Row(const Uuid& id, const MappingRegionRecord& record)
        : id_(id), name_(std::make_unique<StringProperty>(String(), record.name, this)) {
        for (const Number& number : Numbers)
            numbers_.push_back(std::make_unique<IntProperty>(
                String(), static_cast<int32_t>(record.*number.value), number.minimum, Maximum, this));
    }

    MappingRegionRecord GetRecord() const {
        MappingRegionRecord record{.name = name_->GetValue()};
        for (size_t i = 0; i < numbers_.size(); ++i)
            record.*Numbers[i].value = static_cast<uint32_t>(numbers_[i]->GetValue());
        return record;
    }
    // Takes columns 1 to 6: column 5 is numbers_[4], the width. Column 0 would wrap round to a
    // huge index, so callers must sort out the name first.
    IntProperty& GetNumber(int32_t column) const { return *numbers_[static_cast<size_t>(column - 1)]; }

    Uuid GetId() const override { return id_; }
    Property* GetProperty(int32_t column) const override {
        // The cast gives both branches a common type, which StringProperty and IntProperty
        // pointers don't have by themselves.
        return column == 0 ? static_cast<Property*>(name_.get()) : &GetNumber(column);
    }
    // Names are edited one at a time. CellEdited keeps to the same rule and skips column 0.
    bool AllowsMultipleEdit(int32_t column) const override { return column > 0; }

private:
    const Uuid id_; ///< of its region, also when the project hasn't got that yet
    const std::unique_ptr<StringProperty> name_;
    std::vector<std::unique_ptr<IntProperty>> numbers_;
};

void MappingRegionsDialog::Run(const WindowHandle& owner, Model::Base::Project& project) {
    Form::Run(std::make_unique<MappingRegionsDialog>(project), owner,
              GetPhrase(U"MappingRegionsDialog", U"Title"));
}

// The three actions that begin with false are those that need a selection. SelectionChanged
// switches them later.
MappingRegionsDialog::MappingRegionsDialog(Model::Base::Project& project)
    : project_(project), add_(GetPhrase(U"Common", U"Add"), true),
      delete_(GetPhrase(U"Common", U"Delete"), false),
      duplicate_(GetPhrase(U"MappingRegionsDialog", U"Duplicate"), false),
      import_(GetPhrase(U"MappingRegionsDialog", U"Import"), true),
      export_(GetPhrase(U"MappingRegionsDialog", U"Export"), false) {}

void MappingRegionsDialog::Build(FormGroup& column) {
    table_ = PropertyTable::Create(*this, this);
    table_->SetColumns({{GetPhrase(U"Common", U"Name"), 100},
                        {GetPhrase(U"MappingRegionsDialog", U"ResolutionWidth"), 110},
                        {GetPhrase(U"MappingRegionsDialog", U"ResolutionHeight"), 115},
                        {GetPhrase(U"MappingRegionsDialog", U"XOffset"), 60},
                        {GetPhrase(U"MappingRegionsDialog", U"YOffset"), 60},
                        {GetPhrase(U"Common", U"Width"), 60},
                        {GetPhrase(U"Common", U"Height"), 60}},
                       true);
    table_->BeginUpdate();
    for (const MappingRegion* const region : project_.mappingRegions)
        table_->AddRow(std::make_unique<Row>(region->GetIdentity(), ReadRegion(*region)));
    table_->EndUpdate();
    // Defaults first, stored state second: the table's own layout sorted by name is the base, and
    // Load comes after it so that a saved choice can win. Setting sortColumn after Load would
    // discard the user's sorting.
    TableState state = TableState::FromTable(*table_);
    state.sortColumn = 0;
    state.Load(project_.uiSettings, StateName);
    state.ApplyTo(*table_);
    column.AddInput(*table_, {600, 200}, {1, 1});

    auto* const buttons = ListEditButtons::CreateWithAddAction(
        *this, add_, delete_, GetPhrase(U"Common", U"More"), {&duplicate_, nullptr, &import_, &export_});
    column.AddWindow(*buttons, buttons->GetPreferredSize(), {1, 0});
    column.AddButtons(GetPhrase(U"Common", U"Ok"));
}

// Saves the layout here rather than in Confirm, so it doesn't depend on the user accepting the
// edits. The table is read before the base class deals with the event.
void MappingRegionsDialog::OnDestroy(Event& event) {
    TableState::FromTable(*table_).Save(project_.uiSettings, StateName);
    Form::OnDestroy(event);
}

void MappingRegionsDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    const Model::Base::DocumentWriteTransactionLock transaction(&project_);
    auto& regions = project_.mappingRegions;
    std::vector<Uuid> kept;
    table_->ForEachRow([&](const PropertyTableRow& row) {
        MappingRegion* region = regions.Find(row.GetId());
        if (!region) {
            // The new region takes over the identity of its row. With another one it wouldn't be
            // found in kept, and the loop below would remove it again at once.
            region = regions.Append(std::make_unique<MappingRegion>(&project_));
            region->SetIdentity(row.GetId());
        }
        // The cast holds because Build and AddRows put nothing but Row objects into the table.
        WriteRegion(*region, static_cast<const Row&>(row).GetRecord());
        kept.push_back(row.GetId());
    });
    // Removes what the user deleted from the table. With regions A and B, row B deleted and a row
    // C added, kept has A and C, so only B goes.
    regions.ForEach([&](MappingRegion& region) {
        if (std::ranges::find(kept, region.GetIdentity()) == kept.end())
            regions.RemoveAt(regions.IndexOf(&region));
    });
}

// The table

void MappingRegionsDialog::SelectionChanged(PropertyTable& table) {
    // Export is among these actions because it writes the selected rows, not the whole table.
    const bool hasSelection = table.GetSelectedRow();
    for (UserAction* const action : {&delete_, &duplicate_, &export_})
        action->SetEnabled(hasSelection);
}

// Carries an edited number over to all selected rows. The limits belong to the column, so a value
// that fits one row fits the others too.
void MappingRegionsDialog::CellEdited(PropertyTable& table, PropertyTableRow& edited, int32_t column) {
    if (column == 0)
        return;
    const int32_t value = static_cast<Row&>(edited).GetNumber(column).GetValue();
    table.ForEachSelectedRow(
        [=](PropertyTableRow& row) { static_cast<Row&>(row).GetNumber(column).SetValue(value); });
}

bool MappingRegionsDialog::OnUserAction(UserAction& action) {
    // The inner braces stand for one default record, not for an empty list. Complete then gives it
    // a name and valid sizes.
    if (&action == &add_)
        AddRows({{}});
    else if (&action == &delete_)
        DeleteSelected();
    else if (&action == &duplicate_)
        AddRows(GetSelectedRecords());
    else if (&action == &import_)
        Import();
    else if (&action == &export_)
        Export();
    else
        return Form::OnUserAction(action);
    return true;
}

// Every record gets a fresh identity, so a duplicate becomes a region of its own in Confirm
// instead of overwriting its source.
void MappingRegionsDialog::AddRows(const std::vector<MappingRegionRecord>& records) {
    std::vector<Uuid> ids;
    const Row* last = nullptr;
    table_->BeginUpdate();
    for (const MappingRegionRecord& record : records) {
        ids.push_back(Uuid::Create());
        last = table_->AddRow(std::make_unique<Row>(ids.back(), Complete(record)));
    }
    table_->EndUpdate();
    if (last)
        table_->SelectRow(*last); // Brings it into view.
    // Has to follow SelectRow, which is about the last row only. In the end all the new rows are
    // to be selected.
    table_->SelectRowsById(std::move(ids));
    table_->SetFocus();
}

// Takes away rows only. Their regions stay in the project until Confirm finds them without a row.
void MappingRegionsDialog::DeleteSelected() {
    table_->BeginUpdate();
    table_->ForEachSelectedRow([this](PropertyTableRow& row) { table_->RemoveRow(row); });
    table_->EndUpdate();
    table_->SetFocus();
}

// Returns copies without identities, so the caller can add rows and change the selection without
// affecting them.
std::vector<MappingRegionRecord> MappingRegionsDialog::GetSelectedRecords() const {
    std::vector<MappingRegionRecord> records;
    table_->ForEachSelectedRow(
        [&](const PropertyTableRow& row) { records.push_back(static_cast<const Row&>(row).GetRecord()); });
    return records;
}

// Files

void MappingRegionsDialog::Import() {
    const String title = GetPhrase(U"MappingRegionsDialog", U"ImportMappingRegions");
    // Pairs of a label and its patterns, each part ended by #. The first label repeats its
    // patterns for the user to read.
    const String filter = Format(U"{0} (*.csv,*.tsv,*.txt,*.tab)#*.csv;*.tsv;*.txt;*.tab#{1}#*.*#",
                                 GetPhrase(U"FileTypes", U"CSVFiles"), GetPhrase(U"FileTypes", U"AllFiles"));
    String path;
    if (!FileRequest::RequestOpenFile(*this, title, filter, &path))
        return;
    std::vector<MappingRegionRecord> records;
    String missingColumn;
    ImportResult result;
    {
        // The block ends the wait cursor before a message can appear.
        const Platform::Windows::WaitCursor cursor;
        result = Interoperability::CSV::ImportMappingRegions(path, records, missingColumn);
    }
    // Rows are added only after a complete import; any other result leaves the table as it was.
    // Results without a branch of their own are reported as a file access error.
    if (result == ImportResult::Complete)
        AddRows(records);
    else if (result == ImportResult::UnknownEncoding)
        ShowError(title, GetPhrase(U"MappingRegionsDialog", U"ImportTextEncodingError"));
    else if (result == ImportResult::MissingColumn)
        ShowError(title,
                  Format(GetPhrase(U"MappingRegionsDialog", U"ImportColumnMissingError"), missingColumn));
    else
        ShowError(title, GetPhrase(U"MappingRegionsDialog", U"FileAccessError"));
}

void MappingRegionsDialog::Export() {
    const String title = GetPhrase(U"MappingRegionsDialog", U"ExportMappingRegions");
    const std::vector<FileRequest::FileFormat> formats{{GetPhrase(U"FileTypes", U"CSVFiles"), U"*.csv"},
                                                       {GetPhrase(U"FileTypes", U"TSVFiles"), U"*.tsv"}};
    String path;
    // Index into formats: 0 is CSV with commas, anything else is written with tabs. Reordering the
    // list means changing the test below.
    uint32_t format = 0;
    if (!FileRequest::RequestSaveFile(*this, title, GetPhrase(U"FileTypes", U"Format"), formats, &path,
                                      &format))
        return;
    bool isWritten = false;
    {
        const Platform::Windows::WaitCursor cursor;
        isWritten = Interoperability::CSV::ExportMappingRegions(
            path, format == 0 ? TableFormat::Commas : TableFormat::Tabs, GetSelectedRecords());
    }
    if (!isWritten)
        ShowError(title, GetPhrase(U"MappingRegionsDialog", U"FileAccessError"));
}

void MappingRegionsDialog::ShowError(const String& action, const String& text) const {
    Core::Windows::ShowMessageBox(*this, text, Format(GetPhrase(U"MappingRegionsDialog", U"Error"), action),
                                  Core::Windows::AnswerOk, Core::Windows::MessageIcon::Error);
}

} // namespace UI::Dialogs
