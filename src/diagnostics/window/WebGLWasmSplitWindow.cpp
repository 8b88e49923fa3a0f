/*
 * Counts the distinct pieces fetched while collecting, and shows the count.
 */
#include "diagnostics/window/WebGLWasmSplitWindow.h"

#include "base/Format.h"

void WebGLWasmSplitWindow::OnFetchJs(const std::string& codeIndex) {
    // The insert comes last, so nothing is remembered outside collecting.
    if (!isOpenWasmSplit || state != State::Collecting || !newCodeIndexSet.insert(codeIndex).second) return;
    if (infoTxt)
        infoTxt->SetText(base::Format("Total:{0}   New: {1}", funNameSet.size(), newCodeIndexSet.size()));
}
