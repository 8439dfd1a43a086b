// Creates a controller that downloads map pictures for a scene. If a download fails, the controller shows a
// dialog, and retries when the dialog is closed.
#pragma once

#include "client/resources/mesh_resource_controller.h"

MeshResourceController* createMeshResourceController();
