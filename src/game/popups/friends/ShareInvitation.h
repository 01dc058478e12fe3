#pragma once

namespace Corvex::Zuzivaz {

// The platform has no share sheet: what it would share lies ready to be pasted, and a toast says so.
void ShareInvitation();

}  // namespace Corvex::Zuzivaz
