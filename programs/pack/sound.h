#pragma once
#include <string>
namespace pack {
std::string playNotes(const std::string& notes, const std::string& name);
}
