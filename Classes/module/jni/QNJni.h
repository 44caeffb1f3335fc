#pragma once

#include <string>

// The door to the app's Java side: facts of the device, and what only the device can do. A shell that lacks a method
// gets a log line, and the game an answer it can live with.
class QNJni {
 public:
  static constexpr const char* kActivity = "com/bramblet/BrambletAndroid";  // the class whose static methods are called

  static std::string QNGetOpenUdid() { return "win32udid"; }  // the same on every device
  static std::string getWin32Path() { return ""; }
  static std::string getSysPath();
  static std::string getTCardPath();       // where downloads go
  static std::string getSDAvailaleSize();  // megabytes
  static std::string getSysAvailaleSize();
  static std::string getClientVecsion();  // a number
  static std::string getClientVecName();
  static std::string getImeiNumber();
  static int getNetType();  // −1: no network

  static void apkupdate(const std::string& package);  // installs it
  static bool copyAssets(const std::string& folder);  // false when it failed, or the shell can't
  static void KeepScreenON();
  static void KeepScreenOFF();
};
