# Writes the C++ samples below each heading "How to add a NAME" to NAME.inc, for example popup.inc.
/^## /    { name = /^## How to add an? / ? $6 : ""; sub(",", "", name) }
/^```cpp/ { isCode = name != ""; next }
/^```/    { isCode = 0 }
isCode    { print > (name ".inc") }
