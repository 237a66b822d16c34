#pragma once

#include <cstdint>
#include <vector>

namespace base {

enum class EqFlag : int32_t {
    NotUsed = 0,
    Equal = 1,    // all channels hold the same value
    Hidden = 2,   // the channels differ, so no value is shown
    Entered = 3,  // the user gave a value for all channels
};

/// What a dialog that edits one record for several channels knows about each of its fields. Indexes beyond
/// the fields are ignored, and read as not used and hidden.
class EqFlags {
public:
    void Init(uint32_t count);
    void Set(uint32_t index, EqFlag flag);
    void SetEq(uint32_t index, bool equal);  // call it for each channel: one that differs hides the value
    void SetEntered(uint32_t index);
    void SetAllEntered();

    EqFlag Get(uint32_t index) const;
    bool IsHidden(uint32_t index) const;
    bool IsEntered(uint32_t index) const;
    bool IsUsed(uint32_t index) const;
    bool IsAnyEntered() const;
    bool IsAllFlag() const;  // whether all fields are used
    bool IsAnyFlag() const;  // whether any field is used

private:
    std::vector<EqFlag> m_flags;
};

}  // namespace base
