// One finger on the glass, and sets of fingers. Locations are design points, also outside the game's picture.
#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/object.h"

namespace engine {

class Touch : public Object {
public:
    explicit Touch(int id = 0) : id_(id) {}
    // The same from began to ended or cancelled: 0 and 1 for the first two fingers, never -1.
    int getId() const { return id_; }
    Point getLocation() const { return location_; }
    Point getPreviousLocation() const { return previous_; }
    Point getDelta() const { return location_ - previous_; }
    // Origin top left, y down.
    Point getLocationInView() const;
    // The old location becomes the previous one; the first location is both.
    void setLocation(const Point& location);
    Object* copy() const override;

private:
    int id_;
    bool placed_ = false;
    Point location_, previous_;
};

class TouchSet {
public:
    explicit TouchSet(std::vector<Ref<Touch>> touches = {}) : touches_(std::move(touches)) {}
    Touch* anyObject() const { return touches_.empty() ? nullptr : touches_.front().get(); }
    Touch* findTouch(int id) const;
    std::size_t count() const { return touches_.size(); }
    auto begin() const { return touches_.begin(); }
    auto end() const { return touches_.end(); }

private:
    std::vector<Ref<Touch>> touches_;
};

// Passed along with touches; carries nothing. Both may be null when the game itself calls a handler.
class Event : public Object {};

}  // namespace engine
