#pragma once

#include <functional>
#include <string>

// An archive with new resources. It is unpacked into a folder of its own and only takes the place of the old files
// when all of it is good, "version.txt" last: a damaged or hostile one changes nothing, and an installation that was
// broken off can be done again.
class QNResourceArchive {
 public:
  enum class Result { Installed, Broken, NoSpace, Cancelled };

  // `workFolder` is for the unpacked files, on the same disk as the resources; it is emptied before and after.
  // `accepts` is asked whether the version in the archive may be installed.
  static Result install(const std::string& archive, const std::string& workFolder, const std::string& resources,
                        const std::function<bool(const std::string& version)>& accepts,
                        const std::function<bool()>& isCancelled);
  // Inside its folder, wherever that is: no absolute path, no "..", no backslash.
  static bool isSafeName(const std::string& name);
  // The version that a folder of resources says it has; "" without one.
  static std::string readVersion(const std::string& folder);
};
