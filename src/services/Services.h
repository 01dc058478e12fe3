#pragma once

namespace Services {

// Puts a stand-in in the place of each service outside the program. Each is added here.
void Install();

}  // namespace Services
