#include "gui/jsondialog.h"

#include "gui/messagebox.h"

namespace gui {

namespace {

using kovra::Ex::Action;
using kovra::Ex::Param;

const Json::Value* GetValue(const Dialog::SubmenuItem& choice) {
    const auto* holder = dynamic_cast<const Dialog::SubmenuItemEx<Json::Value>*>(&choice);
    return holder ? &holder->m_val : nullptr;
}

struct JsonItem : Dialog::MenuItem {
    JsonItem(std::shared_ptr<const Param> param, const Json::Value& json)
        : param(std::move(param)), present(this->param->TakeValue(json)) {
        m_caption = this->param->Title();
        m_value = this->param->ValueToString(present);
    }

    bool IsEq(const Dialog::SubmenuItem& choice) const override {
        const Json::Value* value = GetValue(choice);
        return value && param->CompareValues(*value, present);
    }

    const std::shared_ptr<const Param> param;
    const Json::Value present;
};

const Param& GetParam(const Dialog::MenuItem& row) {
    return *static_cast<const JsonItem&>(row).param;
}

/// A parameter may refuse a value, or take it and warn. Answers whether it took it.
template <class Function>
bool Change(Function function) {
    try {
        function();
    } catch (const kovra::Ex::Warning& warning) {
        Messagebox::Show(graphic::color::wrn, Messagebox::Ok, warning.Message());
    } catch (const kovra::Ex::Error& error) {
        ShowError(error.Message());
        return false;
    }
    return true;
}

}  // namespace

void JsonDialog::DoMenu() {
    for (const auto& param : m_setup.GetParams(m_readonly)) {
        auto row = std::make_unique<JsonItem>(param, m_setup.value);
        row->m_id = GetCount();
        AddItem(std::move(row));
    }
}

void JsonDialog::DoSubmenu(const MenuItem& row) {
    const Param& param = GetParam(row);
    for (const Json::Value& value : param.Menu()) {
        AddSub(param.ValueToString(value), value).m_enabled = param.CheckValue(value);
    }
    if (param.hasUserEntry) {
        const UserEntryTypes type = param.isNumber ? UserEntryTypes::SignedDecimal : UserEntryTypes::Text;
        AddSubEntry(param.userEntryLabel, type).m_editText = row.m_value;
    }
    for (int i = 0; const Action& action : param.actions)
        AddSubAction(action.label, i++);
}

bool JsonDialog::ProcessEntry(MenuItem& row, const SubmenuItem& choice) {
    const Param& param = GetParam(row);
    return Change([&] {
        if (const Json::Value* value = GetValue(choice))
            param.PutValue(m_setup.value, *value);
        else
            param.actions.at(choice.m_tag).run(m_setup.value);
    });
}

bool JsonDialog::ProcessUserEntry(MenuItem& row, const SubmenuItem&, const std::string& text) {
    return Change([&] { GetParam(row).PutUserValue(m_setup.value, text); });
}

}  // namespace gui
