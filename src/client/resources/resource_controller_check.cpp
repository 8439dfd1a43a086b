// The update check: fetches the list through the agent and tests every entry, but downloads nothing.
#include "client/base/json.h"
#include "client/http/url_manager.h"
#include "client/resources/container_crc_cache.h"
#include "client/resources/container_files.h"
#include "client/resources/resource_controller.h"
#include "client/second_http/utility_for_dorvel.h"
#include "client/second_http/zj_http_agent.h"

namespace {

constexpr int kMaxLocationRequests = 3;
// Time budget per frame. Can be exceeded, because a single test may read an entire container.
constexpr double kMillisecondsPerFrame = 100;

}  // namespace

bool ResourceController::startUpdateCheck(ZJHttpAgent& agent, CheckCallback callback, bool checkCrc) {
    if (updateState != UpdateState::kNone) return false;
    stopBuildCRCCache();  // otherwise the cache's thread would read the same files at the same time
    resetUpdate();
    clearResList();
    check_ = {.agent = &agent, .callback = std::move(callback), .checkCrc = checkCrc};
    selection_ = {{kEveryType}, {kEverySubType}, {}};
    requestLocationForCheck();
    return true;
}

bool ResourceController::continueUpdateCheck() {
    switch (checkState) {
        case CheckState::kNone:
            return false;
        case CheckState::kLocationRunning:
        case CheckState::kListRunning:
            // If the request is no longer pending, it has failed. The agent doesn't report most failures.
            if (check_.agent->isPending(check_.request)) break;
            resetUpdate();
            return false;
        case CheckState::kTesting:
            updateCheckNextResource();
            break;
        case CheckState::kTested:
            checkState = CheckState::kFinishing;
            break;
        case CheckState::kFinishing:
            updateCheckFinish();
            break;
    }
    return true;
}

void ResourceController::sendCheckRequest(const std::string& url,
                                          void (ResourceController::*onReply)(const ZJHttpResponse&)) {
    ZJHttpAgent& agent = *check_.agent;
    check_.request = agent.createGetRequest(url);
    agent.setDefaultStatusCodeErrorHandlingType(check_.request, HTTPERROR_HANDLING_TYPE::kPopupRetry);
    const auto onSuccess = [this, onReply](ZJHttpAgent&, void*, const ZJHttpResponse& response) {
        (this->*onReply)(response);
    };
    agent.startRequest(check_.request, onSuccess, nullptr, 0);
}

void ResourceController::requestLocationForCheck() {
    checkState = CheckState::kLocationRunning;
    ++check_.locationRequests;
    sendCheckRequest(URLManager::getResourceListURL(), &ResourceController::handleCheckLocation);
}

void ResourceController::handleCheckLocation(const ZJHttpResponse& response) {
    // Unlike the reply during an update, this one is plain JSON and uses the key "resource_list_uri", not
    // "resource_list_url".
    const JSON::Document location = JSON::parse(response.getResponseBody());
    if (const JSON::Value uri = JSON::getValue(location, "resource_list_uri")) {
        checkState = CheckState::kListRunning;
        sendCheckRequest(JSON::asString(uri), &ResourceController::handleCheckList);
    } else if (check_.locationRequests < kMaxLocationRequests) {
        requestLocationForCheck();
    }
}

void ResourceController::handleCheckList(const ZJHttpResponse& response) {
    if (loadResList(response.getResponseRawBody()))
        checkState = CheckState::kTesting;
    else
        check_.agent->showUnexpectedErrorPopup(response.getTag());
}

void ResourceController::updateCheckNextResource() {
    const double begin = UtilityForDorvel::getCurrentMillisecond();
    while (check_.next < resources_.size()) {
        const Resource& resource = resources_[check_.next++];
        if (needDownload(resource, check_.checkCrc)) downloads_.push_back(&resource);
        if (UtilityForDorvel::getCurrentMillisecond() - begin >= kMillisecondsPerFrame) break;
    }
    if (check_.next >= resources_.size()) checkState = CheckState::kTested;
}

void ResourceController::updateCheckFinish() {
    const UpdateCheckCallbackMessage message{.needUpdate = !downloads_.empty()};
    const CheckCallback callback = std::move(check_.callback);
    resetUpdate();  // reset first, so that the callback can start an update
    if (callback) callback(message);
}

void ResourceController::startBuildCRCCache() {
    ContainerCRCCache::getInstance()->startBuildCache(kContainerFolder);
}

void ResourceController::stopBuildCRCCache() {
    ContainerCRCCache::getInstance()->stopBuildCache();
}

void ResourceController::clearCRCCache() {
    ContainerCRCCache::getInstance()->resetCache();
}
