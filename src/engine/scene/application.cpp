#include "engine/scene/application.h"

namespace engine {

static Application* s_application = nullptr;

Application* Application::shared() {
    return s_application;
}
void Application::setShared(Application* application) {
    s_application = application;
}

}  // namespace engine
