// For a scene T with a web page: the command "webview", by which any page of ours may end the game or send it
// to the maintenance screen or to the title. The scene adds its own commands with setNativeCall, and hands
// each address that the page goes to to executeNativeCall.
#pragma once

#include <functional>
#include <string>

#include "app/scene/qv_scene.h"
#include "framework/media/bridge/gl_thread.h"
#include "framework/media/bridge/web_view_native_calls.h"

// A page may speak on any thread: its scene hands what it says over to the GL thread.
class WebPageCommands {
protected:
    // Nothing, unless the scene is on top: an earlier command may have led away from it.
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
