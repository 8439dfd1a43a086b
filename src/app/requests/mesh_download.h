// The download of map pictures as the scenes use it: each failure shows a dialog, and closing it tries again.
#pragma once

#include "client/resources/mesh_resource_controller.h"

MeshResourceController* createMeshResourceController();
