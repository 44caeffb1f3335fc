/*
 * Gives tests a real but hidden window to draw into, and ways to read or save what was drawn. A
 * `Surface` opens the window and closes it again; between the two, `drawFrame` steps the director
 * with drawing switched on, and `takePicture` or `savePicture` then takes up the result. Pictures
 * land beside the running test program, whatever the working directory is.
 */
#include "support/Pictures.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <link.h>
#include <unistd.h>

#include <filesystem>

#include "engine/draw/Renderer.h"
#include "engine/platform/Application.h"
#include "engine/scene/Director.h"

namespace {

std::string pictureFolder() {
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  const std::filesystem::path folder = program.parent_path() / "pictures";
  std::filesystem::create_directories(folder);
  return folder.string() + "/";
}

}  // namespace

void keepLibrariesLoaded() {
  dl_iterate_phdr(
      [](dl_phdr_info* library, size_t, void*) {
        // The main program is listed with an empty name and is passed over. RTLD_NOLOAD loads
        // nothing new; together with RTLD_NODELETE it only marks a library that is already there
        // as never to be unloaded.
        if (*library->dlpi_name) dlopen(library->dlpi_name, RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE);
        return 0;
      },
      nullptr);
}

Surface::Surface(engine::Size size) {
  engine::window::setOptions({size, true, "test"});
  open_ = engine::window::open();
  keepLibrariesLoaded();
}

Surface::~Surface() { engine::window::close(); }

void drawFrame() {
  engine::Director& director = engine::Director::get();
  director.setFramesDrawn(true);
  for (int frame = 0; frame < 2; ++frame) director.step(0);  // texts are sharp once they know how large they are shown
  director.setFramesDrawn(false);
}

engine::Image takePicture() { return engine::Renderer::get().readPixels(); }

std::string savePicture(const std::string& name) {
  const std::string path = pictureFolder() + name + ".png";
  return engine::window::saveScreenshot(path) ? path : std::string();
}

void keepPicture(const std::string& name) {
  const engine::Size size = engine::Director::get().getWindowSize();
  EXPECT_NE(savePicture(name + "-" + std::to_string(static_cast<int>(size.width)) + "x" +
                        std::to_string(static_cast<int>(size.height))),
            "");
}

engine::Color4 pixelAt(const engine::Image& image, int x, int y) {
  const size_t at = (static_cast<size_t>(y) * static_cast<size_t>(image.width) + static_cast<size_t>(x)) * 4;
  // A column past the right edge needs its own check, as its offset would fall on the next row: at
  // width 100, x = 100 and y = 0 give 400, the first pixel of row 1. A row below the picture is
  // caught by the size.
  if (x < 0 || y < 0 || x >= image.width || at + 3 >= image.pixels.size()) return {0, 0, 0, 0};
  return {image.pixels[at], image.pixels[at + 1], image.pixels[at + 2], image.pixels[at + 3]};
}
