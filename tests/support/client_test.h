// A PhoneTest for code that sends requests: it leaves no connector, pause or timer to the next test.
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
