// For tests: a configuration that the ARBITER_ functions speak of while it lives.
#pragma once

#include "config/config.h"

namespace qlv::config {

class TestConfig : public CConfig
{
public:
    explicit TestConfig(CProperty* properties = nullptr) : CConfig(properties), m_former(SetArbiterConfig(this)) {}
    ~TestConfig() override { SetArbiterConfig(m_former); }

private:
    CConfig* const m_former;
};

}
