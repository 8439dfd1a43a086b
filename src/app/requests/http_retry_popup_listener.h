// The listener that a retry popup notifies when the player has pressed OK.
#pragma once

class HttpRetryPopupListener {
public:
    virtual ~HttpRetryPopupListener() = default;
    virtual void callbackRetryOK() = 0;
};
