#include "diagnostics/ReportMgr.h"

#include "script/Binding.h"

void BindReportMgr(script::ClassTree& tree) {
    tree.Library("ReportMgr")
        .Fn<&ReportMgr::GetDeviceID>("GetDeviceID")
        .Fn<&ReportMgr::GetDeviceModel>("GetDeviceModel")
        .Fn<&ReportMgr::GetDeviceSystem>("GetDeviceSystem")
        .Fn<&ReportMgr::Step>("Step")
        .Fn<&ReportMgr::GetReportPlatName>("GetReportPlatName");
}
