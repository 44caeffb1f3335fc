#pragma once

#include <string>

class QNMessageBox;
namespace engine {
class Node;
}

// Pops a message box in on a panel that is stretched over the window: in the window's middle, and in its own shape.
// Null when it can't be made.
QNMessageBox* showBoxOnStretched(engine::Node* panel, int tag, const std::string& title, const std::string& text);
