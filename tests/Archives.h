#pragma once
// For tests of downloads, which arrive as ZIP archives.
#include <unistd.h>
#include <zip.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

#include "base/Bytes.h"

// Makes a ZIP archive. `files` has the name and the content of each entry.
template <class Files = std::initializer_list<std::pair<const char*, std::string_view>>>
base::Bytes zipOf(const Files& files) {
  auto path = std::filesystem::temp_directory_path() / ("velbrook-test-" + std::to_string(getpid()) + ".zip");
  std::filesystem::remove(path);
  zip_t* zip = zip_open(path.c_str(), ZIP_CREATE, nullptr);
  for (auto& [name, content] : files)
    zip_file_add(zip, std::string(name).c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), 0);
  zip_close(zip);
  std::ifstream in(path, std::ios::binary);
  base::Bytes bytes((std::istreambuf_iterator<char>(in)), {});
  std::filesystem::remove(path);
  return bytes;
}
