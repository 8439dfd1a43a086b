// Precompiled for every test.
#pragma once

#include "precompiled/standard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
