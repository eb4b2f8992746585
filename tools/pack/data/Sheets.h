#pragma once
// Compiles the tables that the game reads as spreadsheets. Each language has its own set, but all share
// signInAwards.xml, the table of the daily calendar.
#include "pack/data/Texts.h"

namespace pack {

using Cells = std::vector<std::string>;
// Returns rows as spreadsheet XML. With a `key`, the XML is compressed and encrypted.
base::Bytes sheetOf(const std::vector<Cells>& rows, std::string_view key = {});

void writeSheets(Package& package);

}  // namespace pack
