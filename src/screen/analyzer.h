#pragma once

#include "screen/project.h"

namespace screen {

/// The start of the modules analyser, route and run-up: a list of their projects. A project of the route is a
/// tree, which the user walks. A project of the other two is a set: a single measuring place, which opens at
/// once.
class Analyzer : public Project {
public:
    Analyzer();
    ~Analyzer() override;

protected:
    const char* getDirName() const override;

    kovra::Ret openProject(const std::string& folder, const std::string& name) override;
    bool hasData(const std::string& folder, const std::string& name) const override;
    kovra::Ret newProject(const std::string& folder, const std::string& name) const override;
    kovra::Ret copyProject(const std::string& folder, const std::string& source,
                           const std::string& target) const override;
    kovra::Ret deleteProject(const std::string& folder, const std::string& name) const override;
    kovra::Ret clearProject(const std::string& folder, const std::string& name) const override;

    void afterChange() override;

    uint8_t getFlag(const std::string& folder, const std::string& name) const override;
    bool enableNotes() const override { return true; }
    bool getNotesPlace(const std::string& folder, const std::string& name, NotesPlace& place) const override;

    Words getWords() const override;
    bool isCreationEnabled() const override;
    void AddItems(MenuTable& items) override;

private:
    mutable bool m_wasOlder = false;  // a project was damaged, and its previous save was opened
};

namespace menu {

inline constexpr int NewRoute = 20;
inline constexpr int CopyRoute = 21;
inline constexpr int RenameRoute = 22;
inline constexpr int DeleteRoute = 23;
inline constexpr int ClearRouteData = 24;
inline constexpr int ClearRouteChecks = 25;
inline constexpr int NewSet = 38;
inline constexpr int CopySet = 39;
inline constexpr int RenameSet = 40;
inline constexpr int DeleteSet = 41;
inline constexpr int ClearSetData = 42;

}  // namespace menu

}  // namespace screen
