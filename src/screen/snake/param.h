#pragma once

#include <json/value.h>
#include <memory>
#include <string>
#include <vector>

// Parameters that describe themselves: a dialog can show and edit them, and files can hold them, without
// knowing what they are.
namespace param {

/// How a typed value is edited.
enum EditTypes { NoEdit = 0, SignedInt = 1, UnsignedInt = 2, SignedDecimal = 3, UnsignedDecimal = 4 };

/// One parameter with its value. Functions that take another parameter accept null and values of another
/// type, too: those are never equal, and assigning them changes nothing.
class Param {
public:
    virtual ~Param() = default;

    virtual std::string Name() const = 0;                          // for the display
    virtual std::vector<std::unique_ptr<Param>> Menu() const = 0;  // one for each value to choose from
    virtual bool EnablesUserEntry() const = 0;                     // whether the user may type a value
    virtual bool IsValidValue(const Param* other) const = 0;
    virtual int GetEditType() const = 0;
    virtual bool IsEq(const Param* other) const = 0;
    virtual std::string ToString() const = 0;
    virtual void FromString(const std::string& text) = 0;
    virtual std::unique_ptr<Param> Clone() const = 0;
    virtual void Assign(const Param* other) = 0;
    virtual std::string Tag() const = 0;  // the key in JSON
    virtual void FromJson(const Json::Value& json) = 0;
    virtual Json::Value ToJson() const = 0;
    virtual std::string ToCfgString() const = 0;
};

/// A parameter that holds one value.
template <class T>
class ValueParam : public Param {
public:
    explicit ValueParam(T value = {}) : m_value(value) {}

    bool IsValidValue(const Param* other) const override;
    bool IsEq(const Param* other) const override;
    std::string ToString() const override;
    void FromString(const std::string& text) override;
    void Assign(const Param* other) override;
    void FromJson(const Json::Value& json) override;
    Json::Value ToJson() const override;
    std::string ToCfgString() const override { return ToString(); }

    virtual bool IsValidValue(const T& value) const = 0;

    T m_value;
};

extern template class ValueParam<int>;

class IntParam : public ValueParam<int> {
public:
    using ValueParam::ValueParam;

    int GetEditType() const override { return SignedInt; }
};

/// The value is an index into a list of texts, and files hold the text.
class EnumParam : public IntParam {
public:
    using IntParam::IntParam;

    void FromJson(const Json::Value& json) override;
    Json::Value ToJson() const override { return ToCfgString(); }
    std::string ToCfgString() const override { return GetValuesStrings().at(m_value); }

    virtual const std::vector<std::string>& GetValuesStrings() const = 0;
};

/// A parameter made of others. It has no value of its own: comparing, showing and assigning throw.
class Structure : public Param {
public:
    std::vector<std::unique_ptr<Param>> Menu() const override { return {}; }
    bool EnablesUserEntry() const override { return false; }
    bool IsValidValue(const Param* other) const override { return dynamic_cast<const Structure*>(other); }
    int GetEditType() const override { return NoEdit; }
    bool IsEq(const Param* other) const override;
    std::string ToString() const override;
    void FromString(const std::string& text) override;
    void Assign(const Param* other) override;
    void FromJson(const Json::Value& json) override;
    Json::Value ToJson() const override;
    std::string ToCfgString() const override;

    std::vector<Param*> AllParams();
    virtual std::vector<const Param*> AllParams() const = 0;  // the members, in order
};

}  // namespace param
