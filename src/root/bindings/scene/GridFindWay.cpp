#include "scene/GridFindWay.h"

#include "script/Binding.h"

void BindGridFindWay(script::ClassTree& tree) {
    using script::Opt, QelEngine::WebGL::GridFindWay;
    tree.Class<GridFindWay>()
        .Ctor<[] { return std::make_shared<GridFindWay>(); }>()
        .Fn<&GridFindWay::LoadData>("LoadData")
        .Fn<Opt<&GridFindWay::FindWay, false, false>>("FindWay")
        .Fn<&GridFindWay::GenerateInflexPoints>("GenerateInflexPoints")
        .Fn<&GridFindWay::GetPathLenth>("GetPathLenth")
        .Fn<&GridFindWay::GetPathPoint>("GetPathPoint")
        .Fn<&GridFindWay::IsWaterWay>("IsWaterWay")
        .Fn<&GridFindWay::IsInSafeArea>("IsInSafeArea")
        .Fn<&GridFindWay::IsHighArea>("IsHighArea")
        .Fn<&GridFindWay::IsWaterRipple>("IsWaterRipple")
        .Fn<Opt<&GridFindWay::IsBlock, false, false>>("IsBlock")
        .Fn<&GridFindWay::GetTargetXY>("GetTargetXY")
        .Fn<Opt<&GridFindWay::GetLineEndXY, false, false>>("GetLineEndXY")
        .Fn<Opt<&GridFindWay::GetLineEndXY2, false, false>>("GetLineEndXY2")
        .Fn<Opt<&GridFindWay::IsWayLine, false, false>>("IsWayLine")
        .Fn<Opt<&GridFindWay::SetBlock, 0>>("SetBlock")
        .Fn<&GridFindWay::RevertBlock>("RevertBlock")
        .Fn<&GridFindWay::FindNearestValidPoint>("FindNearestValidPoint")
        .Fn<&GridFindWay::GetCellType_Int>("GetCellType_Int")
        .Get<&GridFindWay::Width>("Width")
        .Get<&GridFindWay::Height>("Height");
}
