#include <gtest/gtest.h>

#include <cstdlib>

// The graphics driver keeps a little memory of its own until the very end.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libgallium\nleak:_dri.so\nleak:libEGL\nleak:libGLX\nleak:libjvm\n";
}

int main(int argc, char** argv) {
  setenv("SDL_AUDIODRIVER", "dummy", 0);  // nobody listens
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
