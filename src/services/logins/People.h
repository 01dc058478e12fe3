#pragma once

#include <string>
#include <vector>

namespace Services {

// A person with accounts at Facebook, Google and the games service. All people are defined in assets/backend/people.json.
// `id` is the same in all accounts, and also the file name of the person's photo.
struct Person {
    std::string id, name;
    std::vector<std::string> friends;
    int level = 0;   // the level that the person has reached, counted over all cities; 0 if they don't play
};

class People {
public:
    static const std::vector<Person>& GetAll();
    static const Person* Find(const std::string& id);
    static std::string GetPhoto(const std::string& id);   // the content of a PNG file
};

}  // namespace Services
