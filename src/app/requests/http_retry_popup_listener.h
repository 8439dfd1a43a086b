// Who is told when the player has read the retry popup.
#pragma once

class HttpRetryPopupListener {
public:
    virtual ~HttpRetryPopupListener() = default;
    virtual void callbackRetryOK() = 0;
};
