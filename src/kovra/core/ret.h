#pragma once

#include <cstdint>

namespace kovra {

/// The result of every file, record and project operation. The texts shown for the codes 0 to 30 stand in
/// the text section "InterfaceError" in the same order.
enum class Ret : int32_t {
    NoError = 0,
    SystError = 1,  // a system call failed, errno says why
    Eof = 2,        // the data ended where a record would begin
    BadVersion = 3,
    BadVersionConvertable = 4,  // an older file that can be converted
    BadArg = 5,
    UnknownLevel = 6,
    UnknownDatacell = 7,
    UnknownSpecWindow = 8,
    ItemExists = 9,
    InvalidItem = 10,
    InvalidPath = 11,
    InvalidName = 12,
    Undefined = 13,
    DirNotCreated = 14,
    DirNotDeleted = 15,
    ParentNotFound = 16,
    ParentBadLevel = 17,
    FileNotSpecified = 18,
    ValidityError = 19,
    StructSizeError = 20,  // a record's size does not match its content: the file is damaged
    EmptyProject = 21,
    Conversion = 22,
    NoSpace = 23,
    Write = 24,
    Read = 25,            // reading or positioning failed
    FileDescriptor = 26,  // the file cannot be opened, or none is open
    CompatibilityError = 27,
    InvalidArgument = 28,
    NoData = 29,
    CorruptedData = 30,
    ItemNotFound = 31,
    ItemBadLevel = 32,
};

inline constexpr Ret Ret_OK = Ret::NoError;

}  // namespace kovra
