// Shows which pieces of its code a web build has had to fetch, for those who decide what to deliver first.
// The app has all its code: nothing opens this there.
#pragma once

#include <set>
#include <string>

#include "ui/text/Text.h"

class WebGLWasmSplitWindow {
public:
    enum class State { None, Resuming, Collecting, Reporting, Applying };

    void OnFetchJs(const std::string& codeIndex);

    bool isOpenWasmSplit = false;
    State state = State::None;
    std::set<std::string> funNameSet, newCodeIndexSet;  // all that are known; those fetched meanwhile
    engine::Ref<Text> infoTxt;
};
