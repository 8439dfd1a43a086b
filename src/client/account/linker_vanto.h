// The game's pages outside of the app, which the phone's browser shows. The server names their addresses
// during the boot. GL thread.
#pragma once

#include <string>

#include "framework/media/bridge/phone_services.h"

class LinkerVanto {
public:
    LinkerVanto() = delete;

    static void linkToFacebook() { execUrlScheme(mFACEBOOKURL.c_str()); }
    static void linkToFaq() { execUrlScheme(mFAQURL.c_str()); }
    // The notices on commercial transactions and on the settlement of payments.
    static void linkToSCT() { execUrlScheme(mSCTURL.c_str()); }
    static void linkToSettlement() { execUrlScheme(mSettlementURL.c_str()); }
    static void linkToRegulation() { execUrlScheme(mRegulationURL.c_str()); }
    static void linkToLicense() { execUrlScheme(mLicenseURL.c_str()); }

    // From the session's reply.
    static inline std::string mFACEBOOKURL, mWIKIURL, mFAQURL, mSCTURL, mSettlementURL;
    // From the version check.
    static inline std::string mRegulationURL, mLicenseURL;
};
