#pragma once

namespace Corvex {

// Whether an event's popup can be skipped for now. These functions return true if the popup would only announce the event, and
// false if it may also show rewards or progress.
namespace CanWait {
inline bool Always() { return true; }   // for offers and other popups that never show rewards
bool Lighthouse();
bool SuperBooster();
bool Regatta();
bool CityPass();
}  // namespace CanWait

}  // namespace Corvex
