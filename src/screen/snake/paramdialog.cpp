#include "screen/snake/paramdialog.h"

#include "base/exception.h"
#include "gui/messagebox.h"
#include "text/strings.h"
#include "utils/number.h"

namespace gui {

namespace {

constexpr Dialog::UserEntryTypes entryTypes[] = {
    // by param::EditTypes
    Dialog::UserEntryTypes::Text,
    Dialog::UserEntryTypes::SignedInteger,
    Dialog::UserEntryTypes::UnsignedInteger,
    Dialog::UserEntryTypes::SignedDecimal,
    Dialog::UserEntryTypes::UnsignedDecimal,
};

struct ParamChoice : Dialog::SubmenuItem {
    explicit ParamChoice(std::unique_ptr<param::Param> value)
        : SubmenuItem(value->ToString()), value(std::move(value)) {}

    const std::unique_ptr<param::Param> value;
};

struct ParamItem : Dialog::MenuItem {
    explicit ParamItem(param::Param& param) : param(param) {
        m_caption = param.Name();
        m_value = param.ToString();
    }

    void Assign(const Dialog::SubmenuItem& choice) override {
        const param::Param* value = static_cast<const ParamChoice&>(choice).value.get();
        if (param.IsValidValue(value)) param.Assign(value);
    }
    bool IsEq(const Dialog::SubmenuItem& choice) const override {
        const auto* holder = dynamic_cast<const ParamChoice*>(&choice);
        return holder && param.IsEq(holder->value.get());
    }
    bool FromText(const std::string& text) override {
        const auto value = param.Clone();
        value->FromString(text);
        // What is no number reads as 0, and what is too large as the largest one.
        const bool isRead = utils::ToNumber<double>(value->ToString()) == utils::ToNumber<double>(text);
        if (!isRead || !param.IsValidValue(value.get())) return false;
        param.Assign(value.get());
        return true;
    }

    param::Param& param;
};

struct FunctionItem : Dialog::MenuItem {
    explicit FunctionItem(const std::function<void()>& function) : function(function) {}

    const std::function<void()>& function;
};

void run(const std::function<void()>& function) {
    try {
        function();
    } catch (...) {
        ShowError(base::CaughtText());
    }
}

}  // namespace

ParamDialog::ParamDialog(const param::Structure& params)
    : m_params(static_cast<param::Structure*>(params.Clone().release())) {}

void ParamDialog::AddFunctionItem(const std::string& label, std::function<void()> function) {
    m_functions.emplace_back(label, std::move(function));
}

void ParamDialog::DoMenu() {
    const auto add = [this](std::unique_ptr<MenuItem> row) {
        row->m_id = GetCount();
        AddItem(std::move(row));
    };
    for (param::Param* param : m_params->AllParams())
        add(std::make_unique<ParamItem>(*param));
    for (const auto& [label, function] : m_functions) {
        auto row = std::make_unique<FunctionItem>(function);
        row->m_caption = label;
        add(std::move(row));
    }
}

void ParamDialog::DoSubmenu(const MenuItem& row) {
    if (const auto* item = dynamic_cast<const FunctionItem*>(&row)) return run(item->function);

    const param::Param& param = static_cast<const ParamItem&>(row).param;
    for (auto& value : param.Menu())
        AddChoice(std::make_unique<ParamChoice>(std::move(value)));
    if (param.EnablesUserEntry()) AddSubEntry(text::Common.User, entryTypes[param.GetEditType()]);
}

}  // namespace gui
