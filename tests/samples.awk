# What "How to add a popup, …" shows of code becomes popup.inc.
/^## /    { name = /^## How to add an? / ? $6 : ""; sub(",", "", name) }
/^```cpp/ { isCode = name != ""; next }
/^```/    { isCode = 0 }
isCode    { print > (name ".inc") }
