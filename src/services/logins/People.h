#pragma once

#include <string>
#include <vector>

namespace Services {

// People with accounts at Facebook, Google and the games service: assets/backend/people.json. Everywhere they have the same
// id, which is also the name of their photo.
struct Person {
    std::string id, name;
    std::vector<std::string> friends;
    int level = 0;   // of the game that he has reached, counted over all cities; 0 if he doesn't play
};

class People {
public:
    static const std::vector<Person>& GetAll();
    static const Person* Find(const std::string& id);
    static std::string GetPhoto(const std::string& id);   // a PNG
};

}  // namespace Services
