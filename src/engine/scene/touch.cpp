#include "engine/scene/touch.h"

namespace engine {

void Touch::setLocation(const Point& location) {
    previous_ = placed_ ? location_ : location;
    location_ = location;
    placed_ = true;
}

Object* Touch::copy() const {
    const auto fresh = Ref<Touch>::adopt(new Touch(id_, passedOn_));
    fresh->placed_ = placed_;
    fresh->location_ = location_;
    fresh->previous_ = previous_;
    return autorelease(fresh);
}

Touch* TouchSet::findTouch(int id) const {
    for (const Ref<Touch>& touch : touches_) {
        if (touch->getId() == id) return touch.get();
    }
    return nullptr;
}

}  // namespace engine
