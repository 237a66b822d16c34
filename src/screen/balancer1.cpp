#include "screen/balancer1.h"

#include "base/paths.h"
#include "instrument/global.h"
#include "instrument/modules.h"
#include "screen/balancer2.h"
#include "screen/threads.h"
#include "text/strings.h"

namespace screen {

using kovra::ProjectBalancer;
using kovra::Ret;

const char* Balancer1::getDirName() const {
    return base::paths::balancerDir;
}

Ret Balancer1::openProject(const std::string& folder, const std::string& name) {
    ProjectBalancer project(&instrument::GetValType());
    const Ret code = RunJob(text::Common.Loading, [&] { return project.Open(folder, name); });
    if (code == Ret::NoError) Balancer2(project).DoModal();
    return code;
}

bool Balancer1::hasData(const std::string& folder, const std::string& name) const {
    return ProjectBalancer::HasData(folder, name);
}

Ret Balancer1::newProject(const std::string& folder, const std::string& name) const {
    return ProjectBalancer::New(folder, name, instrument::GetBalancerHead());
}

Ret Balancer1::copyProject(const std::string& folder, const std::string& source,
                           const std::string& target) const {
    return ProjectBalancer::Copy(folder, target, source);
}

Ret Balancer1::deleteProject(const std::string& folder, const std::string& name) const {
    return ProjectBalancer::Delete(folder, name);
}

Ret Balancer1::clearProject(const std::string& folder, const std::string& name) const {
    return ProjectBalancer::Clear(folder, name);
}

}  // namespace screen
