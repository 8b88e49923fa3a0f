// What a control raises: the client's own components are told first, and scripts can't take them away.
#pragma once

#include "base/Delegate.h"

template <class D>
class ControlEvent : public base::Event<D> {
public:
    base::Event<D> own;

    template <class... A>
    void Raise(A&&... args) const {
        const base::Event<D> scripts = *this, first = own;  // a listener may destroy the control
        first.Raise(args...);
        scripts.Raise(args...);
    }
};
