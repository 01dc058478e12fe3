#pragma once

namespace Corvex::Zuzivaz {

// A tuple with named members. Tuples can't be compared with ==.
template <class... T>
struct Tuple;

template <class T1, class T2>
struct Tuple<T1, T2> {
    T1 item1;
    T2 item2;
};

template <class T1, class T2, class T3>
struct Tuple<T1, T2, T3> : Tuple<T1, T2> {
    T3 item3;
};

template <class... T>
Tuple(T...) -> Tuple<T...>;

}  // namespace Corvex::Zuzivaz
