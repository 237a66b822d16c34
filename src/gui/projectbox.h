#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "gui/listbox.h"

namespace gui {

/// A row for something that is measured: a mark for how far it is, the name, and a sign when it has notes.
class EntryItem : public ListItem {
public:
    // Bits of the flag.
    static constexpr uint8_t MEASURED = 1;  // all of it is measured
    static constexpr uint8_t WRONG = 2;     // a result came with errors
    static constexpr uint8_t PARTLY = 4;    // some of it is measured
    static constexpr uint8_t UNKNOWN = 255;

    EntryItem(std::string name, uint8_t flag, bool hasNotes);

    void Measure(int& width, int& height) override;
    void Draw(graphic::Painter& painter, bool selected, bool shadowed,
              const graphic::Rectangle& rectangle) override;

    const std::string m_name;
    const uint8_t m_flag;

private:
    const bool m_hasNotes;
    std::vector<std::string> m_lines;
};

/// A list that has only EntryItems as rows, over the whole client area.
class Entrybox : public Listbox {
public:
    Entrybox() { FillClient(); }

    std::string GetSelName() const;            // empty without a selected row
    void SetSelName(const std::string& name);  // an unknown name changes nothing
    uint8_t GetSelFlag() const;
    int GetSelIndex() const { return GetSel(); }
    void SetSelIndex(int index) { SetSelOrLast(index); }

protected:
    void AddEntry(std::unique_ptr<EntryItem> item) { AddItem(std::move(item)); }
    const EntryItem* GetSelEntry() const;

private:
    using Listbox::AddItem;
};

/// A list of names, such as the projects of a module.
class Projectbox : public Entrybox {
public:
    void Add(const std::string& name, uint8_t flag, bool hasNotes);
    void SortByName();  // byte by byte
};

}  // namespace gui
