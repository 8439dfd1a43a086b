// A `PhoneTest` for code that sends requests. Its destructor cleans up for the next test: it removes all
// connectors and request timers, and resumes the job queue.
#pragma once

#include "client/http/http_connector_table.h"
#include "client/http/http_execution.h"
#include "support/phone_test.h"

class ClientTest : public PhoneTest {
protected:
    ~ClientTest() override { dropRequests(); }

    void dropRequests() {
        engine::Scheduler::shared().unscheduleAll(HttpExecution::getInstance());
        HttpConnectorTable::clearConnectorAll();
        HttpExecution::threadContinue();
    }
};
