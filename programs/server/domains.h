// All that the server answers.
#pragma once

#include <vector>

#include "server/frame/domain.h"

namespace server {

std::vector<Domain> allDomains();

}  // namespace server
