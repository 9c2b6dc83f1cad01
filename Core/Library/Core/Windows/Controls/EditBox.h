#pragma once

#include "Core/Types/Expression.h"
#include "Core/Types/Ref.h"
#include "Core/Windows/Controls/EditBoxFormatter.h"
#include "Core/Windows/Controls/TextField.h"

namespace Core::Windows::Controls {

class EditBox;

/// Any of these may destroy the box.
class EditBoxHandler {
public:
    virtual void OnCancel(EditBox& /*box*/) {}      ///< Escape, unless the dialog takes it
    virtual void OnTextChanged(EditBox& /*box*/) {} ///< by the user
    /// The text is valid, and Enter was pressed or the focus is lost. False: the owner doesn't take it.
    virtual bool OnCommit(EditBox& /*box*/, bool /*byEnter*/) { return true; }
    virtual void OnReject(EditBox& /*box*/) {} ///< the focus is lost with a text that isn't valid or taken

protected:
    ~EditBoxHandler() = default;
};

/// One line of text: free, a whole number, a value with its unit, or what a formatter allows.
class EditBox : public TextField {
public:
    /// Beside those of all text fields: also in a dialog, as in-place editors do.
    static constexpr uint32_t WantsEnterAndEscape = 4;

    // The handler may be null.

    static EditBox* Create(const WindowHandle& parent, EditBoxHandler* handler, uint32_t flags = HasEdge);
    /// Takes only digits and signs. It doesn't check where they stand.
    static EditBox* CreateInteger(const WindowHandle& parent, EditBoxHandler* handler,
                                  uint32_t flags = HasEdge);
    static EditBox* CreateMeasure(const WindowHandle& parent, EditBoxHandler* handler,
                                  Types::Expression::Kind kind, uint32_t flags = HasEdge);
    static EditBox* CreateFormatted(const WindowHandle& parent, EditBoxHandler* handler,
                                    Types::Ref<EditBoxFormatter> formatter, uint32_t flags = HasEdge);

    /// Selects all of it.
    void SetText(const Types::String& text);
    void SetMeasureValue(float value);

    bool IsValid() const;                     ///< the text has a value, or the formatter accepts it
    bool GetMeasureValue(float& value) const; ///< false, and the value stays: the text has none
    float EvaluateMeasure() const;            ///< 0 when the text has no value
    int32_t GetIntValue() const;              ///< the number at its start; 0 without one

    /// Before the owner destroys it: the focus that it loses then is nobody's business.
    void SetClosing() { isClosing_ = true; }
    /// For lists with in-place editors, when a control asks for its colours and has got the usual ones: the
    /// text of an edit box that isn't valid becomes red.
    static void MarkInvalid(const Message& fieldColors);

protected:
    intptr_t HandleMessage(const Message& message) override;
    void OnTextEdited() override;

private:
    enum class Mode : uint8_t { Plain, Integer, Measure, Formatted };

    static EditBox* Make(const WindowHandle& parent, std::unique_ptr<EditBox> box, EditBoxHandler* handler,
                         uint32_t flags);
    bool Evaluate(float& value) const;
    bool CanType(char32_t character) const;
    void CheckText();
    void PressEnter();
    void LoseFocus();

    EditBoxHandler* handler_ = nullptr;
    uint32_t flags_ = 0;
    Mode mode_ = Mode::Plain;
    Types::Expression::Kind kind_ = Types::Expression::Kind::Number;
    Types::Ref<EditBoxFormatter> formatter_;
    /// The value that was set, and its text. Other units and fewer digits would make another number of it.
    Types::String measureText_;
    float measureValue_ = 0;
    bool isMarked_ = false; ///< as not valid. A new box isn't, although it is empty
    bool isClosing_ = false;
};

} // namespace Core::Windows::Controls
