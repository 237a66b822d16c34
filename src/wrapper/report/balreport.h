#pragma once

#include <string>
#include <vector>

#include "kovra/project/projectbalancer.h"

// The report of a balancing job for the customer: an RTF document, made from a template. In the template
// stand placeholders such as "$&RUN 1 0&&": a key, and up to two numbers.
namespace wrapper {

/// Writes the report into the folder "report" of the storage folder and tells the user how it went.
void balreport(const kovra::ProjectBalancer& project, const std::string& storageFolder);

/// Writes the report and tells the user nothing. False with what went wrong, where and why.
bool balreport(std::vector<std::string>& errors, const kovra::ProjectBalancer& project,
               const std::string& storageFolder);

/// Fills in the placeholders of a template.
void balreport(std::string& text, const kovra::ProjectBalancer& project);

std::string getPathTempl(int planes);
std::string getPathReport(const std::string& storageFolder, const std::string& name);

}  // namespace wrapper
