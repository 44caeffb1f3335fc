#pragma once

// While one of these lives, SDL answers as on a phone: by its platform, and that the screen has a keyboard.
class Phone {
 public:
  Phone();
  ~Phone();
  Phone(const Phone&) = delete;
  Phone& operator=(const Phone&) = delete;
};
