#pragma once

#include <string>

namespace engine {

// The player's settings by key, kept over runs. Main thread; `flush` writes them out, as the end of the program does.
namespace settings {

std::string getText(const std::string& key, const std::string& fallback = {});
int getInt(const std::string& key, int fallback = 0);
bool getBool(const std::string& key, bool fallback = false);
void setText(const std::string& key, const std::string& value);
void setInt(const std::string& key, int value);
void setBool(const std::string& key, bool value);
void remove(const std::string& key);
void flush();
void reload();  // forgets what is in memory; for tests and after the writable path changed

}  // namespace settings

// Named secrets (a saved credential), apart from the settings in a file that only the user can read;
// on the phone its protected storage. Never logged.
namespace secrets {

std::string get(const std::string& name);
void set(const std::string& name, const std::string& value);  // written at once; empty removes
void reload();

}  // namespace secrets
}  // namespace engine
