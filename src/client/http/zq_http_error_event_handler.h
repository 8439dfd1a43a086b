// For a screen that shows its own dialogs for failed requests. It calls these itself.
#pragma once

class HttpConnector;

class ZQHttpErrorEventHandler {
public:
    virtual ~ZQHttpErrorEventHandler() = default;
    virtual void showDefaultHttpErrorDialogDelegate() {}
    // Whether it has dealt with the failure.
    virtual bool showGenericHttpErrorDialogDelegate(HttpConnector* connector) { return false; }

    // Whether the reply is an object with anything in it.
    static bool checkErrorsKeyWithConnector(const HttpConnector* connector);
};
