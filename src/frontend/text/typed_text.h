// What people type shorter than it is printed.
#pragma once

#include <string>

namespace qlv::frontend {

// Puts the blank between sentences where it was left out, "Bis morgen.Kommst du?", and the sign for inches in place of a
// quotation mark that closes nothing, as in: a 55" screen. Addresses, names of files and markup stay as they are.
void MendTyping(std::string& text);

}
