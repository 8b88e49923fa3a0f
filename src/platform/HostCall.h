// Calls that only a host page or a mini-game host could answer.
#pragma once

// Stands for such a call where there is no host: takes its arguments and gives the neutral result.
template <class R = void, class... A>
R NoHost(A...) {
    return R();
}
