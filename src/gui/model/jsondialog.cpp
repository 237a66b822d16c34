#include "gui/model/jsondialog.h"

#include "gui/messagebox.h"

namespace gui {

namespace {

using kovra::Ex::Action;
using kovra::Ex::Param;

class JsonItem : public Dialog::MenuItem {
public:
    JsonItem(std::shared_ptr<const Param> param, Json::Value& json)
        : m_param(std::move(param)), m_json(json), m_present(m_param->TakeValue(json)) {
        m_caption = m_param->Title();
        m_value = m_param->ValueToString(m_present);
    }

    void Assign(const Dialog::SubmenuItem& choice) override {
        if (const Json::Value* value = GetValue(choice)) {
            Change([&] { m_param->PutValue(m_json, *value); });
        } else {
            Change([&] { m_param->actions.at(choice.m_tag).run(m_json); });
        }
    }
    bool IsEq(const Dialog::SubmenuItem& choice) const override {
        const Json::Value* value = GetValue(choice);
        return value && m_param->CompareValues(*value, m_present);
    }
    bool FromText(const std::string& text) override {
        Change([&] { m_param->PutUserValue(m_json, text); });
        return true;
    }

    const Param& GetParam() const { return *m_param; }

private:
    static const Json::Value* GetValue(const Dialog::SubmenuItem& choice) {
        const auto* holder = dynamic_cast<const Dialog::SubmenuItemEx<Json::Value>*>(&choice);
        return holder ? &holder->m_val : nullptr;
    }

    /// A parameter may refuse a value, or take it and warn.
    template <class Function>
    static void Change(Function function) {
        try {
            function();
        } catch (const kovra::Ex::Warning& warning) {
            Messagebox::Show(graphic::color::wrn, Messagebox::Ok, warning.Message());
        } catch (const kovra::Ex::Error& error) {
            ShowError(error.Message());
        }
    }

    const std::shared_ptr<const Param> m_param;
    Json::Value& m_json;  // the whole value that is edited
    const Json::Value m_present;
};

}  // namespace

void JsonDialog::DoMenu() {
    for (const auto& param : m_setup.GetParams(m_readonly)) {
        auto row = std::make_unique<JsonItem>(param, m_setup.value);
        row->m_id = GetCount();
        AddItem(std::move(row));
    }
}

void JsonDialog::DoSubmenu(const MenuItem& row) {
    const Param& param = static_cast<const JsonItem&>(row).GetParam();
    for (const Json::Value& value : param.Menu()) {
        AddSub(param.ValueToString(value), value).m_enabled = param.CheckValue(value);
    }
    if (param.hasUserEntry) AddSubEntry(param.userEntryLabel, UserEntryTypes::Text).m_editText = row.m_value;
    for (int i = 0; const Action& action : param.actions)
        AddSubAction(action.label, i++);
}

}  // namespace gui
