/*
 * Helpers that give the update tests their file contents as strings in memory. makeArchive packs
 * names and contents into a temporary zip, reads it back through readFile and deletes it, and
 * makeNoise gives bulky content to put inside.
 */
#pragma once

#include <gtest/gtest.h>
#include <minizip/zip.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <random>
#include <string>
#include <utility>
#include <vector>

using ArchiveFiles = std::vector<std::pair<std::string, std::string>>;  // names and contents; a name may end in "/"

inline std::string readFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// A zip archive, without compression, so that damage hits one file's content alone.
inline std::string makeArchive(const ArchiveFiles& files) {
  std::string path = testing::TempDir() + "quen-archive-XXXXXX";
  // mkstemp creates the file and fills in the name, so parallel runs don't collide; zipOpen then
  // overwrites it.
  close(mkstemp(path.data()));
  zipFile archive = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
  for (const auto& [name, content] : files) {
    EXPECT_EQ(zipOpenNewFileInZip(archive, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, 0, 0), ZIP_OK);
    zipWriteInFileInZip(archive, content.data(), static_cast<unsigned>(content.size()));
    zipCloseFileInZip(archive);
  }
  zipClose(archive, nullptr);
  std::string bytes = readFile(path);
  std::remove(path.c_str());
  return bytes;
}

inline std::string makeNoise(size_t size) {
  // The seed is fixed, so each run gets the same bytes.
  std::minstd_rand random(7);
  std::string bytes(size, '\0');
  for (char& byte : bytes) byte = static_cast<char>(random());
  return bytes;
}
