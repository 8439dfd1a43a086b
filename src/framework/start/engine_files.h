// Connects the engine to the framework's storage, from which it loads pictures, fonts and data. Files are
// looked up by name without a folder, and fonts by their registered keys.
#pragma once

namespace tamselBase {

void connectEngineFiles();
void disconnectEngineFiles();

}  // namespace tamselBase
