#pragma once

// Tests of the flash disk by hand, in two steps: the first writes a file and hands the disk over, the second
// takes it back and compares. To be called with the storage thread disabled.
namespace storage {

// Both always end with a base::Exception, whose text is the report; it begins with "Wr OK" or "Rd OK" after a
// test that was passed.
[[noreturn]] void TestFlashWr(int number);
[[noreturn]] void TestFlashRd(int number);

void DeleteTestFile(int number);  // to be called while the disk is mounted

}  // namespace storage
