#pragma once

#include <optional>
#include <string>
#include <vector>

#include "events/timer.h"
#include "gui/box.h"

namespace gui {

/// A message or a question: a heading, and lines with the details under it.
class Messagebox : public Box {
public:
    /// Named after the labels of F1 and F3. The result is 1 for the key that agrees and for ENTER, 2 for the
    /// other key. In a custom box F1, F2 and F3 give 1, 2 and 3 when they are labelled, and ENTER nothing.
    enum Styles { Ok = 1, NoYes = 2, CancelOk = 3, YesNo = 4, CancelContinue = 5, Custom = 6 };

    /// The colour is that of the frame. A box with the colour err is logged.
    void Set(const graphic::Color& color, Styles style, const std::string& text,
             const std::vector<std::string>* lines = nullptr);

    // Run a box and return its result.
    static int Show(const graphic::Color& color, Styles style, const std::string& text,
                    const std::vector<std::string>* lines = nullptr);
    static int Show2(const graphic::Color& color, Styles style, const std::string& text,
                     const std::string& line);

    /// Shows the box at once, without a loop, until EndModeless.
    void Notify();

    static int getMaxWidth();                 // the widest line that is not wrapped
    static int getLinesFont(bool withTitle);  // the font slot of the lines

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;

    std::string m_f1, m_f2, m_f3;  // the labels of a custom box

    int m_countdown = -1;     // the box counts down from this to 0 s, then closes itself; -1: never
    int m_timeoutResult = 0;  // the result when it closes itself

protected:
    Use GetUse(uint16_t code) const override;

private:
    int GetResult(uint16_t code) const;  // 0 for a key that is no answer
    void Scroll(int lines);
    void Log() const;

    graphic::Color m_color;
    Styles m_style = Ok;
    std::string m_text;
    std::vector<std::string> m_details;

    std::vector<std::string> m_heading;  // m_text, wrapped
    std::vector<std::string> m_lines;    // m_details, wrapped
    int m_slot = 0;                      // the font of the lines
    int m_linesTop = 0;                  // where the lines begin on the canvas
    int m_first = 0;                     // the first line shown
    int m_shown = 0;                     // how many lines there is room for

    std::optional<events::Timer> m_timer;
    int m_seconds = 0;
};

/// Tells the user what went wrong and, in the details, why and where. Answers as Messagebox::Show does. The
/// log gets the same.
int ShowError(const std::string& title, const std::vector<std::string>& details = {},
              Messagebox::Styles style = Messagebox::Ok);

/// Tells the user something that he should know before he goes on.
void Warn(const std::string& text);

/// Tells the user why he may not do what he wanted.
void Refuse(const std::string& why);

/// Whether the user says yes. `line` stands under the question, such as the name of what it is about; it may
/// be empty.
bool Ask(const std::string& question, const std::string& line = "");

}  // namespace gui
