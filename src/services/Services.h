#pragma once

namespace Services {

// Installs a stand-in for each service outside the program, such as the backend, the store and the ad network.
void Install();

}  // namespace Services
