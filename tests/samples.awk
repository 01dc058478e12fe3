# Writes the C++ samples below each heading "How to add a NAME" to NAME.inc, for example popup.inc. GuideTests.cpp includes these
# files inside its own namespace. So namespaces are left out, and all #include lines are in headers.inc, except for headers that
# readers write themselves.
/^## /              { name = /^## How to add an? / ? $6 : ""; sub(",", "", name) }
/^```cpp/           { isCode = name != ""; next }
/^```/              { isCode = 0 }
!isCode             { next }
/namespace Corvex/  { next }
/^#include/         { if (!/FiveWins/) print > "headers.inc"; next }
                    { print > (name ".inc") }
