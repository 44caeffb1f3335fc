#pragma once

#include <string>

#include "engine/base/Callback.h"

namespace engine {

// Named events: whoever posts does not know who listens. Synchronous, in the order of registration;
// observers may come, go and post during a post. An observer that is gone is forgotten.
// With an object, an observer hears only posts that carry that very object.
namespace notifications {

void observe(const std::string& name, Callback<Ref*> observer, Ref* object = nullptr);
void ignore(const std::string& name, const Ref* target);  // ends all of the target's observations of that name
void ignoreAll(const Ref* target);
void post(const std::string& name, Ref* object = nullptr);
void clear();

}  // namespace notifications
}  // namespace engine
