#pragma once

#include "screen/project.h"

namespace screen {

/// The start of the recorder: the recordings on the flash disk.
class Recorder1 : public Project {
public:
    bool UseMenuTrigger() const override { return false; }  // a recording has its own trigger

protected:
    const char* getDirName() const override;

    kovra::Ret openProject(const std::string& folder, const std::string& name) override;
    bool hasData(const std::string& folder, const std::string& name) const override;
    kovra::Ret newProject(const std::string& folder, const std::string& name) const override;
    kovra::Ret copyProject(const std::string& folder, const std::string& source,
                           const std::string& target) const override;
    kovra::Ret deleteProject(const std::string& folder, const std::string& name) const override;
    kovra::Ret clearProject(const std::string& folder, const std::string& name) const override;

    bool enableNotes() const override { return true; }
    Words getWords() const override;
};

}  // namespace screen
