#include "engine/scene/touch.h"

namespace engine {

void Touch::setLocation(const Point& location) {
    previous_ = placed_ ? location_ : location;
    location_ = location;
    placed_ = true;
}

Touch* TouchSet::findTouch(int id) const {
    for (const Ref<Touch>& touch : touches_) {
        if (touch->getId() == id) return touch.get();
    }
    return nullptr;
}

}  // namespace engine
