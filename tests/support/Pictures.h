#pragma once

#include <string>

#include "engine/draw/Texture.h"

// A surface that nobody sees, for tests that look at pixels. Open as long as the object lives. Where the machine
// can't draw at all, `isOpen` is false and the log says why.
class Surface {
 public:
  explicit Surface(engine::Size size = {1280, 720});
  ~Surface();
  Surface(const Surface&) = delete;
  Surface& operator=(const Surface&) = delete;
  bool isOpen() const { return open_; }

 private:
  bool open_ = false;
};

// The graphics driver forgets some memory of its own. The leak check can only tell whose it is, and pass over it, while
// the driver's libraries are still loaded at the end of the program. A surface does this by itself; whoever lets the
// application open its window calls it meanwhile.
void keepLibrariesLoaded();

// Draws what there is now, for tests that otherwise let no frame be drawn.
void drawFrame();
// The last frame drawn.
engine::Image takePicture();
// The same as NAME.png in the folder `pictures` beside the test programs; answers the path, "" when it failed.
std::string savePicture(const std::string& name);
// The same with the window's size behind the name, for people to look at. The test fails when it can't be saved.
void keepPicture(const std::string& name);

// From the picture's top left.
engine::Color4 pixelAt(const engine::Image& image, int x, int y);
