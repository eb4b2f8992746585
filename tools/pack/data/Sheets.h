#pragma once
// The tables that the game reads as spreadsheets, one set for each language.
#include "pack/data/Texts.h"

namespace pack {

using Cells = std::vector<std::string>;
// Spreadsheet XML as the game reads it; without a key it stays plain.
base::Bytes sheetOf(const std::vector<Cells>& rows, std::string_view key = {});

void writeSheets(Package& package);

}  // namespace pack
