/*
 * Runs a small form through refused, confirmed and cancelled input. Build makes the fields from
 * the answer, AcceptValues can still refuse what the fields allow, and Confirm writes the values
 * back. The test looks at the answer after Run has returned, to see whether that happened.
 */
#include "UI/Dialogs/Form.h"

#include "Core/Windows/WindowFixture.h"

namespace {

using namespace UI::Dialogs;
using Core::Types::Expression::Kind;
using Platform::Windows::Key;

/// A count from 1 to 100, a length, and an angle that can't be entered.
class CountForm : public Form {
public:
    struct Answer {
        int32_t count = 5;
        float length = 2;
        // Differs from the 0 that the empty field yields, so the test can tell that Confirm has
        // written it.
        float angle = -1;
    };

    explicit CountForm(Answer& answer) : answer_(answer) {}

private:
    void Build(FormGroup& column) override {
        FormGroup table = column.AddTable(2, 3);
        table.AddLabel(U"Angle");
        angle_ = table.AddMeasure(0, Kind::Angle);
        angle_->SetText(U"");
        // Disabled, it doesn't take the focus, and the first text typed goes to the count.
        angle_->Enable(false);
        table.AddLabel(U"Count");
        count_ = table.AddInteger(answer_.count, 1, 100);
        table.AddLabel(U"Length");
        length_ = table.AddMeasure(answer_.length, Kind::Length);
        column.AddButtons(U"Apply");
    }
    // 13 lies between 1 and 100, so the field itself has nothing against it.
    bool AcceptValues() override { return count_->GetIntValue() != 13; }
    void Confirm() override {
        answer_ = {count_->GetIntValue(), length_->EvaluateMeasure(), angle_->EvaluateMeasure()};
    }

    Answer& answer_;
    // The fields are null until Build has run.
    EditBox* count_ = nullptr;
    EditBox* length_ = nullptr;
    EditBox* angle_ = nullptr;
};

class FormTest : public Core::Windows::WindowFixture {
protected:
    bool Run() { return Form::Run(std::make_unique<CountForm>(answer), {}, U"Count"); }

    static bool CanConfirm() {
        return WindowHandle(Platform::Windows::FindChild(GetLast(), ConfirmId)).IsEnabled();
    }

    CountForm::Answer answer;
};

TEST_F(FormTest, ConfirmsValidValuesOnly) {
    // Checks the refusal of what was entered before, then enters the next text. What becomes of
    // that shows in the step after.
    const auto tryAfterRefusal = [this](std::u32string_view text) {
        EXPECT_FALSE(CanConfirm());
        TypeInstead(text);
        display->Press(Key::Enter);
    };
    Play({[&] {
              EXPECT_TRUE(CanConfirm());
              TypeInstead(U"101");
              display->Press(Key::Enter);
          },
          [&] { tryAfterRefusal(U""); }, [&] { tryAfterRefusal(U"13"); },
          [&] {
              // Within this step the button is still as 13 has left it, although 100 is typed by
              // now. That is what tryAfterRefusal finds.
              TypeInstead(U"100");
              display->Press(Key::Tab);
              tryAfterRefusal(U"1/0");
          },
          [&] { tryAfterRefusal(U"3/2"); }});
    EXPECT_TRUE(Run());
    // 100 is the upper limit and still valid. The length was typed as 3/2, which is evaluated to
    // 1.5.
    EXPECT_EQ(answer.count, 100);
    EXPECT_EQ(answer.length, 1.5f);
    EXPECT_EQ(answer.angle, 0);
}

TEST_F(FormTest, IsCancelledByEscapeAndCloseBox) {
    for (const bool byKey : {true, false}) {
        Play({[&] { TypeInstead(U"7"); },
              [&] {
                  // 7 could be confirmed, so it is the cancelling that keeps the answer at 5.
                  EXPECT_TRUE(CanConfirm());
                  if (byKey)
                      display->Press(Key::Escape);
                  else
                      Platform::Windows::Send(GetLast(), Platform::Windows::Code::Close);
              }});
        EXPECT_FALSE(Run());
        EXPECT_EQ(answer.count, 5);
    }
}

} // namespace
