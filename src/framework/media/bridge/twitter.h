// Posts for the player on Twitter: authorisation step by step, then posts with or without a picture. The
// player's keys and tokens are passed on, neither kept nor logged. GL thread; the listener is called on the
// thread on which the phone reports.
// Offered by the library; this game does not call it.
#pragma once

#include <memory>
#include <string>

namespace tamselBase::Social::Twitter {

// Results: 0, or 0x80000000 for a failure.
class QVTwitterImp {
public:
    virtual ~QVTwitterImp() = default;
    virtual int initialize() = 0;
    virtual bool isAvailable() = 0;
    virtual int statusUpdate(const std::string& text, std::string extra) = 0;
    virtual int statusUpdateWithMedia(const std::string& text, const std::string& mediaPath,
                                      std::string extra) = 0;
    virtual int setConsumerKey(const std::string& key, const std::string& secret) = 0;
    virtual int getOAuthRequestToken(const std::string& callbackUrl) = 0;
    virtual int getOAuthAccessToken(const std::string& verifier, const std::string& requestToken,
                                    const std::string& requestSecret) = 0;
    virtual int setAccessToken(const std::string& token, const std::string& secret) = 0;
    virtual int getVerifier(std::string& out) = 0;
    virtual int refreshAuthorization() = 0;
    virtual int openAuthorizeURL(const std::string& url) = 0;
};

struct QVTwitterOnExceptionDetail {
    bool marked = false;              // by the phone
    bool authorizationError = false;  // the player has to sign in again
};

enum TWITTER_API_TYPE : int {};
enum IOS_TWEET_RESULT : int {};

class QVTwitterListener {
public:
    virtual ~QVTwitterListener() = default;
    virtual void gotOAuthRequestToken(std::string authorizeUrl, std::string requestToken,
                                      std::string requestSecret) = 0;
    virtual void gotOAuthVerifier(std::string verifier) = 0;
    virtual void closeAuthorizeURL() = 0;
    virtual void gotOAuthAccessToken(std::string token, std::string secret) = 0;
    virtual void updatedStatus() = 0;
    virtual void updatedStatusWithMedia() = 0;
    virtual void onException(std::string name, int statusCode, int errorCode, std::string message,
                             QVTwitterOnExceptionDetail detail) = 0;
    // Never called on this phone.
    virtual void receiveIOSResult(TWITTER_API_TYPE, IOS_TWEET_RESULT) {}
};

class QVTwitter {
public:
    // Null before initialize.
    static QVTwitter* m_pSelf;

    // 0 when it is there already, else the phone's answer.
    static int initialize();
    static int dispose();

    explicit QVTwitter(std::unique_ptr<QVTwitterImp> imp) : imp_(std::move(imp)) {}

    // Set after initialize, cleared by its owner before the owner goes.
    QVTwitterListener* listener = nullptr;

    // Whether there is an access token.
    bool isAvailable() { return imp_->isAvailable(); }
    // Nothing is posted without a text, or without a path.
    int statusUpdate(const std::string& text, std::string extra);
    int statusUpdateWithMedia(const std::string& text, const std::string& mediaPath, std::string extra);
    int setConsumerKey(const std::string& key, const std::string& secret) {
        return imp_->setConsumerKey(key, secret);
    }
    int getOAuthRequestToken(const std::string& callbackUrl) {
        return imp_->getOAuthRequestToken(callbackUrl);
    }
    int getOAuthAccessToken(const std::string& verifier, const std::string& requestToken,
                            const std::string& requestSecret) {
        return imp_->getOAuthAccessToken(verifier, requestToken, requestSecret);
    }
    int setAccessToken(const std::string& token, const std::string& secret) {
        return imp_->setAccessToken(token, secret);
    }
    int getVerifier(std::string& out) { return imp_->getVerifier(out); }
    int refreshAuthorization() { return imp_->refreshAuthorization(); }
    int openAuthorizeURL(const std::string& url) { return imp_->openAuthorizeURL(url); }

private:
    std::unique_ptr<QVTwitterImp> imp_;
};

}  // namespace tamselBase::Social::Twitter
