#include "base/exception.h"

#include <cerrno>
#include <functional>
#include <stdexcept>

#include "base/check.h"
#include "instrument.h"

namespace {

using namespace base;

class Exceptions : public Instrument {};

TEST_F(Exceptions, SayInTheLogWhereTheyArose) {
    EXPECT_STREQ(Exception().what(), "");
    EXPECT_STREQ(Exception("A").what(), "A");
    EXPECT_STREQ(Exception("A", std::runtime_error("B")).what(), "A\nB");
    EXPECT_STREQ(ExceptionUnexpected("screen/analyzer", 5).what(), std::exception().what());
    const std::string index = ExceptionIndex(4, 3, "/x/src/containers/list.h", 6).what();
    const std::string argument = ExceptionArgument("speed", "engine/input", 7).what();
    const std::string unexpected = "unexpected exception occured ";
    EXPECT_EQ(index, unexpected + "(bad index - 4/3) in containers/list at line 6");
    EXPECT_EQ(argument, unexpected + "(bad arg - speed) in engine/input at line 7");
    EXPECT_EQ(Logged(), (Lines{"3 Err: A", "3 Err: A", "3 " + unexpected + "in screen/analyzer at line 5",
                               "3 " + index, "3 " + argument}));
}

TEST_F(Exceptions, ChecksOfSystemCalls) {
    const struct {
        std::function<void()> check;
        std::string logged;
        bool throws;
    } cases[] = {
        {[] { checkOpen(7, "dev"); }, "0 dev open ok (7)", false},
        {[] { checkOpen(-1, "dev"); }, "3 dev open error (Input/output error)", true},
        {[] { checkRead(5, "%s", 16, 16); }, "", false},
        {[] { checkRead(5, "%s", 3, 0); }, "", false},
        {[] { checkRead(5, "%s", 12, 16); }, "3 %s (5) read error (12/16 B)", true},
        {[] { checkRead(5, "%s", -1, 0); }, "3 %s (5) read error (Input/output error)", true},
        {[] { checkWrite(5, "dev", 8, 8); }, "", false},
        {[] { checkWrite(5, "dev", 0, 8); }, "3 dev (5) write error (0/8 B)", true},
        {[] { checkWrite(5, "dev", -1, 8); }, "3 dev (5) write error (Input/output error)", true},
        {[] { checkIoctl(5, "dev", 0); }, "0 dev (5) ioctl ok", false},
        {[] { checkIoctl(5, "dev", -1); }, "3 dev (5) ioctl error (Input/output error)", true},
        {[] { checkClose(5, "dev", 0); }, "0 dev (5) close ok", false},
        {[] { checkClose(5, "dev", -1); }, "3 dev (5) close error (Input/output error)", false},
    };
    for (const auto& [check, logged, throws] : cases) {
        SCOPED_TRACE(logged);
        std::string thrown;
        errno = EIO;
        try {
            check();
        } catch (const std::runtime_error& error) {
            thrown = error.what();
        }
        EXPECT_EQ(Logged(), logged.empty() ? Lines{} : Lines{logged});
        EXPECT_EQ(thrown, throws ? logged.substr(2) : "");
    }
}

}  // namespace
