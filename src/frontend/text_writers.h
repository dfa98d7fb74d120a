// What writers of documents share.
#pragma once

#include <string>
#include <string_view>

namespace qlv::frontend {

// For attributes in double quotes as well as for text.
void AppendXmlEscaped(std::string& document, std::string_view text);

}
