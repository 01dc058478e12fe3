#include "services/logins/People.h"

#include <algorithm>

#include "engine/platform/Resources.h"
#include "services/backend/BackendContent.h"

namespace Services {

const std::vector<Person>& People::GetAll() { return BackendContent::Get().people; }

const Person* People::Find(const std::string& id) {
    const auto found = std::ranges::find(GetAll(), id, &Person::id);
    return found != GetAll().end() ? &*found : nullptr;
}

std::string People::GetPhoto(const std::string& id) {
    return Find(id) ? Engine::Resources::ReadText("backend/photos/" + id + ".png").value_or("") : "";
}

}  // namespace Services
