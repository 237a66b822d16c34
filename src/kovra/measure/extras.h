#pragma once

#include <functional>
#include <json/value.h>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// Settings that are kept as JSON and edited row by row: each row of the dialog is a parameter that knows how
// to read, show, check and store its value. The limits of a data cell are such a set.
namespace kovra::Ex {

/// Keys and values of the JSON, and names that the translator has display texts for.
namespace Tags {
inline constexpr const char* limits = "limits";
inline constexpr const char* alarms = "alarms";
inline constexpr const char* type = "type";
inline constexpr const char* lumbo = "lumbo";
inline constexpr const char* iso10816 = "iso10816";
inline constexpr const char* user = "user";
inline constexpr const char* none = "none";
inline constexpr const char* coef = "coef";
inline constexpr const char* alarm_ids = "alarm_ids";
inline constexpr const char* lim_vals = "lim_vals";
inline constexpr const char* lim_unit = "lim_unit";
inline constexpr const char* id = "id";
inline constexpr const char* color = "color";
inline constexpr const char* mach_grp = "mach_grp";
inline constexpr const char* mach_fnd = "mach_fnd";
inline constexpr const char* rigid = "rigid";
inline constexpr const char* flexible = "flexible";
inline constexpr const char* add_limit = "add_limit";
inline constexpr const char* delete_limit = "delete_limit";
inline constexpr const char* edit_limit = "edit_limit";
inline constexpr const char* severity = "severity";
inline constexpr const char* name = "name";
inline constexpr const char* Ok = "Ok";
inline constexpr const char* Warning = "Warning";
inline constexpr const char* Alert = "Alert";
inline constexpr const char* Danger = "Danger";
inline constexpr const char* MsgNotSortLimits = "MsgNotSortLimits";
inline constexpr const char* MsgIsoSelGrpWrn = "MsgIsoSelGrpWrn";
inline constexpr const char* invalid_value = "invalid_value";
inline constexpr const char* null_value = "null_value";
inline constexpr const char* borders = "borders";
inline constexpr const char* names = "names";
}  // namespace Tags

/// The display texts of tags, which the text layer registers at start-up.
class Translator {
public:
    /// Keeps a reference to the text, so that another language shows at once. An earlier text is replaced.
    void AddLine(const std::string& tag, const std::string& text) { m_lines.insert_or_assign(tag, &text); }
    void AddLine(const std::string& tag, const std::string&& text) = delete;  // no temporary texts

    /// A tag without a text stands for itself.
    std::string Translate(const std::string& tag) const;

private:
    std::map<std::string, const std::string*> m_lines;
};
inline Translator translator;

class Exception : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
    Exception(const std::string& text, const Exception& inner)
        : std::runtime_error(text + "\n" + inner.Message()) {}

    std::string Message() const { return what(); }
};

/// The value was refused, and nothing was stored.
class Error : public Exception {
    using Exception::Exception;
};

/// The value was stored, but the user should know the message.
class Warning : public Exception {
    using Exception::Exception;
};

// Members of JSON objects. What is no object has no members, and becomes one when a member is stored.

std::string IdToKey(unsigned id);
const Json::Value& TakeValue(const Json::Value& json, std::string_view key);  // null when missing
const Json::Value& TakeValueById(const Json::Value& json, unsigned id);
void PutValue(Json::Value& json, const std::string& key, const Json::Value& value);
void PutValueById(Json::Value& json, unsigned id, const Json::Value& value);

/// Sets `removed` when there was such a member, and leaves it alone otherwise.
void RemoveValue(Json::Value& json, const std::string& key, bool& removed);
void RemoveValue(Json::Value& json, const std::string& key, const std::string& innerKey, bool& removed);

unsigned ValueAsUint(const Json::Value& value, unsigned defaultValue);

/// The elements of an array, sorted by an unsigned member, smallest first. Where the member is missing, the
/// default counts.
std::vector<Json::Value> SortedArray(const Json::Value& array, const std::string& key, unsigned defaultValue);

/// Texts are UTF-8 wherever they are: stored, inside the program, and on the display.
inline constexpr std::identity StringInnerToOuter, StringOuterToInner, StringInnerToString, Utf8ToString,
    StringToUtf8;

// Values as the user reads and types them. For std::string, unsigned, float and Unit.

template <class T>
std::string VarToString(const T& value);  // a text is translated

/// For a number, throws Error when anything else stands in the text. For a Unit, the text becomes the symbol
/// of a user unit.
template <class T>
T StringToVar(const std::string& text);

/// A choice that a parameter offers besides its values. It changes the edited JSON in its own way.
struct Action {
    std::string label;
    std::function<void(Json::Value& json)> run;
};

/// One row of the dialog. The choices that it offers are the menu, then a value to be typed in, then the
/// actions. `json` is always the whole edited value, `value` the parameter's own part of it.
class Param {
public:
    virtual ~Param() = default;

    std::vector<Action> actions;
    bool hasUserEntry = false;  // a value may be typed in
    bool isNumber = false;      // what may be typed in is a number
    std::string userEntryLabel;

    virtual std::string Name() const = 0;  // the parameter's key in the JSON
    virtual Json::Value Intial() const = 0;
    virtual std::vector<Json::Value> Menu() const = 0;
    virtual std::string ValueToString(const Json::Value& value) const = 0;
    virtual Json::Value StringToValue(const std::string& text) const = 0;
    virtual bool CheckValue(const Json::Value& value) const = 0;
    virtual void TryError(const Json::Value& value) const = 0;    // throws Error for what CheckValue refuses
    virtual void TryWarning(const Json::Value& value) const = 0;  // throws Warning for a questionable value

    virtual std::string Title() const;
    virtual Json::Value TakeValue(const Json::Value& json) const;
    virtual void PutValue(Json::Value& json, const Json::Value& value) const;
    virtual void PutUserValue(Json::Value& json, const std::string& text) const;
    virtual bool CompareValues(const Json::Value& a, const Json::Value& b) const;
};

/// A parameter of a plain type: std::string, unsigned, float or Unit. Its menu may offer what its check
/// refuses; the dialog shows such a choice disabled.
template <class T>
class ParamTemplate : public Param {
public:
    using Test = std::function<bool(const T& value)>;

    ParamTemplate(std::string name, T initial, std::vector<T> menu = {});

    /// Only what passes is valid; anything else is refused with the message.
    void SetValid(Test test, std::string message) { m_valid = {std::move(test), std::move(message)}; }

    /// A value for which `test` is true is stored, but the user gets the message as a warning.
    void SetWarning(Test test, std::string message) { m_warning = {std::move(test), std::move(message)}; }

    /// The parameter's value inside `json`. Throws Error when it is missing or of another type.
    T TakeFromOrError(const Json::Value& json) const;

    std::string Name() const override { return m_name; }
    Json::Value Intial() const override;
    std::vector<Json::Value> Menu() const override;
    std::string ValueToString(const Json::Value& value) const override;
    Json::Value StringToValue(const std::string& text) const override;
    bool CheckValue(const Json::Value& value) const override;
    void TryError(const Json::Value& value) const override;
    void TryWarning(const Json::Value& value) const override;
    bool CompareValues(const Json::Value& a, const Json::Value& b) const override;

protected:
    /// The value as a T; nothing when it has another type. For a Unit, the initial unit fills in what the
    /// value lacks.
    std::optional<T> Read(const Json::Value& value) const;
    T ReadOrError(const Json::Value& value) const;

    std::string m_name;
    T m_initial;
    std::vector<T> m_menu;

private:
    struct Checker {
        Test test;  // none: nothing is checked
        std::string message;
    };

    Checker m_valid;
    Checker m_warning;
};

/// A choice among a few texts.
class ParamEnum : public ParamTemplate<std::string> {
public:
    using ParamTemplate::ParamTemplate;

    void SetValidValues(std::vector<std::string> values, std::string message);
    void SetWarnings(std::vector<std::string> values, std::string message);

    /// The place in the menu of the value inside `json`. Throws Error for a value that the menu lacks.
    size_t ValueIndexFrom(const Json::Value& json) const;
};

/// A parameter for one element of an array. The array's key is the name of `element`, which knows how to read
/// and check a single value.
class ParamInArray : public Param {
public:
    ParamInArray(std::shared_ptr<const Param> element, unsigned index)
        : m_element(std::move(element)), m_index(index) {
        isNumber = m_element->isNumber;
    }

    std::string Name() const override;  // numbered from 1, as the title is
    std::string Title() const override;
    Json::Value TakeValue(const Json::Value& json) const override;
    void PutValue(Json::Value& json, const Json::Value& value) const override;

    Json::Value Intial() const override { return m_element->Intial(); }
    std::vector<Json::Value> Menu() const override { return m_element->Menu(); }
    std::string ValueToString(const Json::Value& value) const override {
        return m_element->ValueToString(value);
    }
    Json::Value StringToValue(const std::string& text) const override {
        return m_element->StringToValue(text);
    }
    bool CheckValue(const Json::Value& value) const override { return m_element->CheckValue(value); }
    void TryError(const Json::Value& value) const override { m_element->TryError(value); }
    void TryWarning(const Json::Value& value) const override { m_element->TryWarning(value); }
    bool CompareValues(const Json::Value& a, const Json::Value& b) const override {
        return m_element->CompareValues(a, b);
    }

private:
    std::shared_ptr<const Param> m_element;
    unsigned m_index;
};

/// A row without a value: a typed text is handed to a function.
class ActionOnUserEntry : public Param {
public:
    using Function = std::function<void(Json::Value& json, const std::string& text)>;

    ActionOnUserEntry(std::string name, Function function)
        : m_name(std::move(name)), m_function(std::move(function)) {
        hasUserEntry = true;
    }

    std::string Name() const override { return m_name; }
    void PutUserValue(Json::Value& json, const std::string& text) const override { m_function(json, text); }

    Json::Value Intial() const override { return {}; }
    std::vector<Json::Value> Menu() const override { return {}; }
    std::string ValueToString(const Json::Value&) const override { return {}; }
    Json::Value StringToValue(const std::string&) const override { return {}; }
    bool CheckValue(const Json::Value&) const override { return true; }
    void TryError(const Json::Value&) const override {}
    void TryWarning(const Json::Value&) const override {}

private:
    std::string m_name;
    Function m_function;
};

/// A set of parameters, with the JSON that they are edited in.
class Setup {
public:
    explicit Setup(Json::Value json) : value(std::move(json)) {}
    virtual ~Setup() = default;

    Json::Value value;

    /// The rows to show. They follow from the value and are asked for anew after each change. A read-only
    /// dialog has no rows that only add something.
    virtual std::vector<std::shared_ptr<Param>> GetParams(bool readonly) = 0;
};

}  // namespace kovra::Ex
