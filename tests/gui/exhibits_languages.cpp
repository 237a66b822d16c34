#include <gtest/gtest.h>

#include "base/paths.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/gallery.h"
#include "gui/icon.h"
#include "gui/menubox.h"
#include "gui/messagebox.h"
#include "gui/stage.h"
#include "gui/symbols.h"
#include "shipped.h"

namespace {

/// Words that need the room above and below the letters that English leaves free.
struct Words {
    std::string font;
    std::string path;
    std::vector<std::string> rows;  // the first one long
    std::vector<std::string> icons;
    std::string question;
};

const Words german = {
    "DejaVuSans.ttf",
    "/Žďár/Ångström, Ölkühler",
    {"Übergangsstück der Ölförderpumpe ändern, Änderungen für Übungsläufe übernehmen", "Öffnen",
     "Übersicht (jüngste)", "Ångström, Žďár, Ůgjpq"},
    {"Körperschallanalysator", "Überwachung", "Ölprüfung für Getriebe", "Schwingungsmesser"},
    "Änderungen übernehmen? Ältere Übersichten gehen dabei für immer verloren."};

const Words chinese = {"chn.ttf",
                       "/造纸厂/四号机器/电动机",
                       {"测量之前请检查所有传感器的连接是否正确，然后再次确认转速信号和触发电平的设置",
                        "打开项目", "保存数据", "新建测量"},
                       {"频谱分析仪和路线测量模块", "动平衡", "振动测量仪", "超声波检测"},
                       "电池电量不足，是否要保存测量数据并关闭仪器？未保存的数据将会丢失。"};

class Font {
public:
    explicit Font(const std::string& name) { Set(name); }
    ~Font() { Set("DejaVuSans.ttf"); }

private:
    static void Set(const std::string& name) {
        namespace fonts = graphic::fonts;
        const std::string path = Shipped("fonts/" + name);
        for (int slot = 0; slot <= fonts::maxfont(); slot++)
            ASSERT_TRUE(fonts::createfont(slot, path.c_str(), fonts::getheight(slot), -1));
        gui::symbols::init(1);
        gui::desktop::redrawAll();
    }
};

void ShowRows(const Words& words) {
    const Font font(words.font);
    gui::desktop::UseStatus2(true);
    gui::desktop::setstatus2(words.path);
    gui::Listbox list;
    list.FillClient();
    for (int i = 0; i < 20; i++)
        list.AddItem(gui::createListItemText(words.rows[i % words.rows.size()]));
    list.SetSel(2);
    list.BeginModeless();
    gui::Menubox menu;
    for (const std::string& row : words.rows)
        menu.Add(row, 0);
    menu.SetSel(1);
    menu.DoModal();
    gui::desktop::UseStatus2(false);
}

class Icons : public gui::Window {
public:
    explicit Icons(const std::vector<std::string>& captions) : m_captions(captions) {}

    void OnBegin() override {
        const graphic::Region client = gui::desktop::Client();
        CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
        graphic::Painter painter(GetCanvas());
        painter.SetColor(graphic::color::bckgMain);
        painter.FillRegion(GetCanvasRegion());
        graphic::Splitter grid(GetCanvasRegion());
        grid.Split(3, 3, 0, 0);
        for (int i = 0; i < int(m_captions.size()); i++) {
            graphic::Region cell;
            grid.GetRegion(i / 3, i % 3, cell);
            gui::Icon icon;
            const std::string picture = base::paths::picturedir + "/icons/icon_analyzer.png";
            icon.Create(picture, picture, cell, m_captions[i], true);
            icon.Draw(painter, false);
        }
    }

private:
    const std::vector<std::string>& m_captions;
};

void ShowIcons(const Words& words) {
    const Font font(words.font);
    Icons(words.icons).DoModal();
}

void Ask(const Words& words) {
    const Font font(words.font);
    gui::Messagebox::Show2(graphic::color::wrn, gui::Messagebox::YesNo, words.question, words.question);
}

void Edit(const Words& words) {
    const Font font(words.font);
    gui::Editbox box;
    box.Set(words.path, gui::Editbox::Text);
    box.m_multiline = true;
    box.SetText(words.rows[0] + "\n" + words.question);
    box.SetSel(3, 60);
    box.DoModal();
}

const Exhibit germanRows("german_rows", [] { ShowRows(german); });
const Exhibit germanIcons("german_icons", [] { ShowIcons(german); });
const Exhibit germanQuestion("german_question", [] { Ask(german); });
const Exhibit germanText("german_text", [] { Edit(german); });
const Exhibit chineseRows("chinese_rows", [] { ShowRows(chinese); });
const Exhibit chineseIcons("chinese_icons", [] { ShowIcons(chinese); });
const Exhibit chineseQuestion("chinese_question", [] { Ask(chinese); });
const Exhibit chineseText("chinese_text", [] { Edit(chinese); });

}  // namespace
