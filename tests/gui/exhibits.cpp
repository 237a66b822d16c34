#include "gui/blockingbox.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/gallery.h"
#include "gui/keys.h"
#include "gui/menubox.h"
#include "gui/messagebox.h"
#include "gui/projectbox.h"
#include "gui/seldlg.h"
#include "gui/stage.h"
#include "gui/threadbox.h"
#include "text/strings.h"

namespace {

namespace color = graphic::color;
namespace key = gui::key;
using gui::Messagebox;

const Exhibit question("question",
                       [] { Messagebox::Show(color::wrn, Messagebox::NoYes, text::Common.DeleteQuestion); });

const Exhibit questionWithName("question_name", [] {
    gui::Ask(text::Common.DeleteQuestion, "Paper machine 4, drying section, upper felt rolls 11 to 26");
});

const Exhibit error("error", [] {
    const std::vector<std::string> lines = {text::MeasError.NoMoreThanOneChannelWithFast,
                                            text::MeasError.TachoPulsesPerRotationTachoNotAvailable,
                                            "AC1: " + text::MeasError.IcpError};
    Messagebox::Show(color::err, Messagebox::Ok, text::Common.Error, &lines);
});

const Exhibit longError("error_long", [] {
    const std::vector<std::string> lines(8, text::ModulsDescription.Recorder);
    Press({key::Down, key::Down});
    Messagebox::Show(color::err, Messagebox::CancelContinue, text::Common.Warning, &lines);
});

const Exhibit lines("lines", [] {
    const std::vector<std::string> lines = {text::Common.NothingToMeas};
    Messagebox::Show(color::err, Messagebox::Ok, "", &lines);
});

const Exhibit powerOff("poweroff", [] {
    Messagebox box;
    box.Set(color::wrn, Messagebox::YesNo, text::Common.PowerOffQuestion);
    box.m_countdown = 20;
    box.DoModal();
});

class Job : public base::ProgressProcessThread {
public:
    Job() {
        m_title = text::Common.Loading;
        m_cancelable = m_showProgress = true;
        m_progress = 40;
    }
    ~Job() override { WaitForFinish(); }

private:
    void ThreadFunc() override { SleepWhileRun(1000000); }
};

const Exhibit progress("progress", [] {
    Job job;
    gui::Threadbox(job).DoModal();
});

const Exhibit switchOff("switch_off", [] { gui::desktop::poweroffscreen(); });

const Exhibit blocking("blocking", [] { gui::Blockingbox().DoModal(); });

void AddMenu(gui::Menubox& menu) {
    menu.Add(text::MenuMeas.NewMeasBasic, 1);
    menu.Add(text::MenuMeas.NewMeasAdvanced, 2);
    menu.Add(text::MenuMeas.CopyMeas, 3, false);
    menu.Add(text::MenuMeas.SaveData, 4);
    menu.Add(text::Menu.Trigger, 5);
    menu.Add(text::Menu.Sensors, 6);
    menu.Add(text::Menu.Global, 7);
    menu.Add(text::Menu.DateTime, 8);
    menu.Add(text::Menu.Screenshot, 9);
}

const Exhibit menu("menu", [] {
    gui::Menubox menu;
    AddMenu(menu);
    Press({key::Down, key::Down});
    menu.DoModal();
});

void AddProjects(gui::Projectbox& projects, int count) {
    const struct {
        const char* name;
        uint8_t flag;
        bool notes;
    } rows[] = {
        {"Cooling tower 1", 1, false},
        {"Cooling tower 2", 4, true},
        {"Boiler house, feed pump", 2, false},
        {"Gearbox Žďár", 0, false},
        {"Compressor hall", 255, false},
        {"Paper machine 4, drying section, upper felt rolls 11 to 26", 5, true},
    };
    for (int i = 0; i < count; i++) {
        const auto& row = rows[i % std::size(rows)];
        projects.Add(row.name, row.flag, row.notes);
    }
}

const Exhibit projects("projects", [] {
    gui::desktop::UseStatus2(true);
    gui::desktop::setstatus2("/Paper mill/Machine 4");
    gui::Projectbox projects;
    AddProjects(projects, 6);
    projects.SetSelIndex(1);
    projects.DoModal();
    gui::desktop::UseStatus2(false);
});

const Exhibit scrolling("projects_menu", [] {
    gui::Projectbox projects;
    AddProjects(projects, 40);
    projects.SetSelIndex(20);
    projects.BeginModeless();
    gui::Menubox menu;
    AddMenu(menu);
    menu.DoModal();
});

const Exhibit empty("projects_empty", [] { gui::Projectbox().DoModal(); });

const Exhibit settings("settings", [] {
    const struct {
        std::string caption, value, note;
        bool enabled = true;
    } rows[] = {
        {"Sensitivity", "100", "mV/g"},
        {"Unit", "m/s²", ""},
        {"ICP", "on", ""},
        {"Position", "45", "°", false},
        {"Frequency range", "10 - 1000", "Hz"},
        {"Number of averages for the linear mode", "16 spectra, overlapped", ""},
    };
    gui::Listbox list;
    list.FillClient();
    for (const auto& row : rows) {
        auto item = std::make_unique<gui::ListItemTextEx>();
        item->m_caption = row.caption;
        item->m_value = row.value;
        item->m_note = row.note;
        item->m_enabled = row.enabled;
        list.AddItem(std::move(item));
    }
    list.BeginModeless();
    gui::Listbox choices;
    for (const char* unit : {"m/s²", "g", "mm/s", "user"})
        choices.AddItem(gui::createListItemText(unit));
    choices.PutBeside(list.GetRowRegion(1));
    choices.DoModal();
});

const Exhibit selection("seldlg", [] {
    gui::SelDlg dialog(text::MenuNotes.AddNote);
    for (const std::string& text :
         {text::MenuNotes.UserText + "...", std::string("bearing noisy"),
          std::string("oil leak at the gearbox"),
          std::string("not measured because the machine was standing still for maintenance")})
        dialog.AddItem(gui::createListItemText(text));
    dialog.DoModal();
});

const Exhibit name("edit_text", [] {
    gui::Editbox box;
    box.Set(text::Messages.EnterName, gui::Editbox::Text);
    box.SetTextAndSel("Cooling tower");
    box.DoModal();
});

const Exhibit typing("edit_typing", [] {
    gui::Editbox box;
    box.Set(text::Messages.EnterName, gui::Editbox::Text);
    Press({key::F4, key::Up, key::Down, key::Left, key::Left});
    box.DoModal();
});

const Exhibit number("edit_number", [] {
    gui::Editbox box;
    box.Set(text::Messages.EnterValue + " [mm/s]", gui::Editbox::SignedDecimal);
    box.m_info = {"1 - Cooling tower, motor DE, radial horizontal: overall value"};
    box.SetText("-12.5");
    box.DoModal();
});

const Exhibit note("edit_note", [] {
    gui::Editbox box;
    box.Set(text::MenuNotes.EditNote, gui::Editbox::Text);
    box.m_multiline = true;
    box.SetText(
        "Bearing noisy, replaced on Monday.\n\nOil leak at the gearbox: see the pictures of the "
        "last visit.\nMeasure again in two weeks!");
    box.DoModal();
});

}  // namespace
