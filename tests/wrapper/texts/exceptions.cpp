#include "wrapper/texts/exceptions.h"

#include <cerrno>

#include "base/exception.h"
#include "base/instrument.h"

namespace {

using kovra::Ret;

class Exceptions : public Instrument {};

TEST_F(Exceptions, CheckRetThrowsTheTextOfTheCode) {
    const struct {
        Ret code;
        int error;
        std::string message;
        Lines logged;
    } cases[] = {
        {Ret::NoError, EIO, "", {}},
        {Ret::SystError, EIO, "System Error 5", {"3 Err: Input/output error", "3 Err: System Error 5"}},
        {Ret::BadArg, EIO, "Bad Argument", {"3 Err: Bad Argument"}},
        {Ret::Write,
         EIO,
         "Writing error\nSystem Error 5",
         {"3 Err: Input/output error", "3 Err: System Error 5", "3 Err: Writing error"}},
        {Ret::ItemNotFound, ENOSPC, "Error", {"3 Err: Error"}},
        {Ret::SystError,
         ENOSPC,
         "Not enough space",
         {"3 Err: No space left on device", "3 Err: Not enough space"}},
        {Ret::Write,
         ENAMETOOLONG,
         "The name is too long",
         {"3 Err: File name too long", "3 Err: The name is too long"}},
    };
    Logged();
    for (const auto& each : cases) {
        std::string message;
        try {
            errno = each.error;
            wrapper::CheckRet(each.code);
        } catch (const base::Exception& exception) {
            message = exception.what();
        }
        EXPECT_EQ(message, each.message);
        EXPECT_EQ(Logged(), each.logged);
    }
}

TEST_F(Exceptions, DispatchExceptionTellsWhatWasBeingDone) {
    try {
        wrapper::DispatchException("Saving", std::runtime_error("disk is full"));
    } catch (const base::Exception& exception) {
        EXPECT_STREQ(exception.what(), "Saving\ndisk is full");
    }
}

}  // namespace
