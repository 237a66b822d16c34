#pragma once

#include <string>
#include <utility>
#include <vector>

#include "kovra/core/error.h"
#include "kovra/core/ret.h"

namespace kovra {

class ILongProcessListener;

/// A long file job: made with all that it needs, then run once. It ends at the first failure or, with
/// NoError, when its listener (null for none) asks for that; what is done until then stays.
class LongProcess {
public:
    virtual ~LongProcess() = default;
    virtual Ret Process() = 0;

    const Error& GetError() const { return m_error; }  // tells what failed when copying

protected:
    explicit LongProcess(ILongProcessListener* listener) : m_listener(listener) {}

    void InitTotal(const std::vector<std::string>& paths);
    bool IsAborted() const;

    /// Replaces a file by a file, or what a folder holds by what another one holds. These are refused before
    /// anything is touched: a file in place of a folder or the reverse (ItemExists), a source that is itself
    /// an incomplete copy (ValidityError), a disk that would run full (NoSpace), and two paths of which one
    /// lies in the other (InvalidPath).
    Ret CopyPath(const std::string& source, const std::string& destination);

    Error m_error;
    ILongProcessListener* const m_listener;
};

/// Copies the named entries of a folder to another one, as far as they exist. Undefined when none does.
class Copier : public LongProcess {
public:
    /// With `exportableOnly`, NoSpace ends the job at a file that is too large for the flash disk.
    Copier(std::string source, std::string destination, std::vector<std::string> names, bool exportableOnly,
           ILongProcessListener* listener);
    Ret Process() override;

private:
    std::string m_source;
    std::string m_destination;
    std::vector<std::string> m_names;
    bool m_exportableOnly;
};

/// Copies any paths. A derived job can choose them at the start, and change each destination.
class CopierEx : public LongProcess {
public:
    using Paths = std::vector<std::pair<std::string, std::string>>;  // from and to

    CopierEx(Paths paths, bool exportableOnly, ILongProcessListener* listener);
    Ret Process() override;

protected:
    virtual Ret OnInit() { return Ret::NoError; }
    virtual Ret OnCopyBegin(const std::string& /*source*/, std::string& /*destination*/) {
        return Ret::NoError;
    }
    virtual Ret OnCopyEnd(const std::string& /*source*/, const std::string& /*destination*/) {
        return Ret::NoError;
    }

    Paths m_paths;
    bool m_exportableOnly;
};

/// Deletes the named entries in two folders. An empty path stands for no folder.
class Deleter : public LongProcess {
public:
    Deleter(const std::string& folder1, const std::string& folder2, const std::vector<std::string>& names,
            ILongProcessListener* listener);
    Ret Process() override;

private:
    std::vector<std::string> m_paths;
};

}  // namespace kovra
