// Touches and touch events. Locations are in design points and may lie outside the game area.
#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/object.h"

namespace engine {

class Touch : public Object {
public:
    explicit Touch(int id = 0, bool passedOn = false) : id_(id), passedOn_(passedOn) {}
    // Identifies the finger throughout the touch. The first two fingers have the IDs 0 and 1; an ID is never
    // -1.
    int getId() const { return id_; }
    Point getLocation() const { return location_; }
    Point getPreviousLocation() const { return previous_; }
    Point getDelta() const { return location_ - previous_; }
    // Sets the location, and stores the old one as the previous location. The first call sets both to the new
    // location.
    void setLocation(const Point& location);
    // True if another layer has passed on this touch with TouchDispatcher::passTouch. Only valid in the
    // handler that is called when the touch begins.
    bool wasPassedOn() const { return passedOn_; }

private:
    int id_;
    bool passedOn_;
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

// An empty object that is passed to touch handlers. Handlers that are called by the game itself may receive
// null for the touch and the event.
class Event : public Object {};

}  // namespace engine
