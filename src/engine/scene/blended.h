// The interface of nodes with a blend function.
#pragma once

#include "engine/draw/gl_state.h"

namespace engine {

class Blended {
public:
    virtual ~Blended() = default;
    virtual BlendFunction getBlendFunction() = 0;
    virtual void setBlendFunction(BlendFunction blend) = 0;
};

}  // namespace engine
