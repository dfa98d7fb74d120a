// Writes the ".cfg" file of a voice, or an inventory's "cfg": what config::CConfig loads.
#pragma once

#include "config/config.h"
#include "datakit/byte_writer.h"
#include "datakit/property.h"

namespace qlv::datakit {

struct ControlFile
{
    _eTypeLanguage language = LANGUAGE_none;
    Properties properties = {};
    _TypeCtrlParam parameters = {};
    Bytes patches = {};  // `parameters` tells their number and size
};

Bytes WriteControlFile(const ControlFile& file);

}
