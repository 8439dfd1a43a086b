// Base class for a scene T that shows a web page and executes the page's commands.
//
// The built-in command "webview" lets the game's own pages quit the game, or open the maintenance screen or
// the start scene. The scene registers other commands with setNativeCall. It must pass every address that the
// page opens to executeNativeCall.
#pragma once

#include <functional>
#include <string>

#include "app/scene/qv_scene.h"
#include "framework/media/bridge/gl_thread.h"
#include "framework/media/bridge/web_view_native_calls.h"

// Pages may send commands on any thread. The scene executes them on the GL thread.
class WebPageCommands {
protected:
    // Ignores the command if the scene is no longer on top, because an earlier command may have opened
    // another scene.
    static void webviewNativeHandler(tamselBase::QVSceneBaseLayer* scene, const std::string& parameter);
};

template <class T>
class QuibWebViewNativeCallDelegate : public tamselBase::QVWebViewNativeCallDelegate<T>,
                                      protected WebPageCommands {
public:
    QuibWebViewNativeCallDelegate() {
        this->setNativeCall("webview", &QuibWebViewNativeCallDelegate::webviewNativeCall);
    }

private:
    bool webviewNativeCall(const char* parameter) {
        postToGlThread(
            [parameter = std::string(parameter)] { webviewNativeHandler(T::thisInstance(), parameter); });
        return true;
    }
};
