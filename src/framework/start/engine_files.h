// Gives the engine its pictures, fonts and data: by bare name through named storage, fonts by their
// registered keys. Part of the framework's start.
#pragma once

namespace tamselBase {

void connectEngineFiles();
void disconnectEngineFiles();

}  // namespace tamselBase
