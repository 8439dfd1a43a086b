// The precompiled header for libraries that link the complete engine.
#pragma once

#include "precompiled/standard.h"

#include "engine/nodes/sprite.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/scene/layer.h"
#include "engine/text/text_label.h"
#include "engine/ui/menu.h"
#include "engine/ui/menu_items.h"
