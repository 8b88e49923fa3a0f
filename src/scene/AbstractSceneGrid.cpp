/*
 * Keeps a grid of cells with a height for each corner and shows it through editor-only meshes. The
 * cell list is stored row by row, and rows run along x, columns along z. The meshes are cut into
 * segments under a root object, and UpdateMesh rebuilds them all from the cells. Changes to the
 * data leave the meshes alone until then; colours and single heights are instead written into the
 * existing vertices, which Find locates. Initialize has to provide the root before meshes can be
 * built.
 */
#include "scene/AbstractSceneGrid.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "engine/Collider.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/MeshCollider.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"

namespace Kestrel {

using engine::Color32;
using engine::Mesh;
using engine::Ref;
using engine::SceneObject;
using engine::Vector3;

// The root object and the segments are not visited, because Initialize finds or makes the root and
// builds the segments when there are none.
void AbstractSceneGrid::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("row", row);
    v("column", column);
    v("cellSize", CellSize);
    v("baseHeight", baseHeight);
    v("groundMask", groundMask);
    v("editing", editing);
}

void AbstractSceneGrid::Initialize() {
    // A list that does not match the dimensions is rebuilt, keeping the cells that can still be
    // found. A dimension of zero becomes 32, so 0 by 10 gives 32 by 10.
    if (GetCells().empty() || GetCells().size() != size_t(row) * size_t(column))
        ResizeData(row == 0 ? 32 : row, column == 0 ? 32 : column);
    // A root left from an earlier run is taken up again by name, so that a second one is not
    // created beside it.
    if (!gridRoot) gridRoot = Owner().FindChild("SceneGridRoot");
    if (!gridRoot) gridRoot = SceneObject::Create("SceneGridRoot", &Owner());
    gridRoot->tag = "EditorOnly";  // never saved
    engine::Transform& place = gridRoot->Transform();
    place.SetPlace({});
    place.SetLocalRotation({});
    place.SetLocalScale({1, 1, 1});
    // Has to come after the root is set, since UpdateMesh builds nothing without one.
    if (segments.empty()) UpdateMesh();
    SetGridVisible(editing);
}

void AbstractSceneGrid::SetGridVisible(bool visible) {
    if (gridRoot) gridRoot->SetActive(visible);
}

// ---- cells --------------------------------------------------------------------------------------

AbstractSceneGrid::Cell AbstractSceneGrid::GetCell(int32_t atRow, int32_t atColumn) const {
    if (atRow < 0 || atRow >= row || atColumn < 0 || atColumn >= column) return nullptr;
    // With 10 columns, the cell at row 2, column 3 has index 3 + 2 * 10 = 23.
    const size_t index = size_t(atColumn) + size_t(atRow) * size_t(column);
    // The dimensions can promise more cells than the list holds, as before Initialize has run, so
    // the index is checked as well.
    return index < GetCells().size() ? GetCells()[index] : nullptr;
}

// With cells already present only the dimensions are set, and the list must then match them. An
// empty list is filled with new cells.
void AbstractSceneGrid::BuildData(int32_t rows, int32_t columns) {
    if (GetCells().empty()) return MoveData(rows, columns, 0, 0);
    row = rows;
    column = columns;
}

// The cell that was at (0, 0) comes to the given place; new ones fill the rest.
void AbstractSceneGrid::MoveData(int32_t rows, int32_t columns, int32_t fromRow, int32_t fromColumn) {
    // Negative sizes become zero; converted to size_t for the reserve below they would turn into
    // huge numbers.
    rows = std::max(rows, 0);
    columns = std::max(columns, 0);
    CellList cells;
    cells.reserve(size_t(rows) * size_t(columns));
    // The loops run in old coordinates. Growing from 2 to 3 rows with fromRow 1 visits rows -1, 0
    // and 1: the first has no old cell and gets a new one, the others move down by one. A negative
    // fromRow starts further in and drops leading rows.
    for (int32_t r = -fromRow; r < rows - fromRow; ++r)
        for (int32_t c = -fromColumn; c < columns - fromColumn; ++c) {
            Cell old = GetCell(r, c);
            cells.push_back(old ? std::move(old) : CreateCell());
        }
    SetCells(std::move(cells));
    // The dimensions change only now, because GetCell needs the old ones in the loop to index the
    // old list.
    row = rows;
    column = columns;
}

void AbstractSceneGrid::ResizeData(int32_t rows, int32_t columns) { MoveData(rows, columns, 0, 0); }

// Adds offsetX rows and offsetY columns before the first, and offsetR and offsetC after the last;
// negative values remove them. The origin moves back by what is added in front, so existing cells
// stay where they were. With 4 rows, offsetX 2, offsetR 1 and a cell size of 1.5, there are 7
// rows, old row 0 is row 2, and x moves by -3.
void AbstractSceneGrid::ResizeData(int32_t offsetX, int32_t offsetY, int32_t offsetR, int32_t offsetC) {
    if (offsetX != 0 || offsetY != 0)
        MoveOrigin({-CellSize.x * float(offsetX), 0, -CellSize.y * float(offsetY)});
    MoveData(row + offsetX + offsetR, column + offsetY + offsetC, offsetX, offsetY);
}

// What else stands under the grid keeps its place in the world.
void AbstractSceneGrid::MoveOrigin(Vector3 by) {
    // World positions are noted before the move, because moving the owner carries its children
    // along. The grid root is left out, as it has to travel with the origin.
    std::vector<std::pair<engine::Transform*, Vector3>> others;
    for (const SceneObject* child : Owner().Children())
        if (child != gridRoot.Get()) others.emplace_back(&child->Transform(), child->Transform().Position());
    Transform().SetPosition(Transform().Position() + by);
    for (const auto& [other, position] : others) other->SetPosition(position);
}

void AbstractSceneGrid::Resize(int32_t rows, int32_t columns) {
    GetCells().empty() ? BuildData(rows, columns) : ResizeData(rows, columns);
    // Neither BuildData nor ResizeData touches the meshes, so they are rebuilt here.
    UpdateMesh();
}
void AbstractSceneGrid::Resize(int32_t offsetX, int32_t offsetY, int32_t offsetR, int32_t offsetC) {
    ResizeData(offsetX, offsetY, offsetR, offsetC);
    UpdateMesh();
}

// Gives a position relative to the grid. A missing cell borrows the height of cell (0, 0), or 0 if
// that is missing too. For a cell size of 2 by 3, cell (1, 4) and a corner with row 1 and column
// 0, x is 4 and z is 12.
Vector3 AbstractSceneGrid::CornerPosition(int32_t atRow, int32_t atColumn, const Corner& corner) const {
    Cell cell = GetCell(atRow, atColumn);
    if (!cell) cell = GetCell(0, 0);
    return {CellSize.x * float(atRow + corner.row), cell ? (*cell).*corner.height : 0,
            CellSize.y * float(atColumn + corner.column)};
}

// ---- the ground ---------------------------------------------------------------------------------

void AbstractSceneGrid::FitToGround() {
    // Picked heights are in world space and cells store them relative to this origin, so ground at
    // 12 under an origin at 5 is stored as 7.
    const Vector3 origin = Transform().Position();
    for (int32_t r = 0; r < row; ++r)
        for (int32_t c = 0; c < column; ++c)
            if (const Cell cell = GetCell(r, c))
                for (const Corner& corner : Corners)
                    (*cell).*corner.height = PickHeight(origin.x + CellSize.x * float(r + corner.row),
                                                        origin.z + CellSize.y * float(c + corner.column)) -
                                             origin.y;
    UpdateMesh();
}

float AbstractSceneGrid::PickHeight(float x, float z) const {
    // The ray starts at height 10000 and points straight down, so surfaces above that are not
    // found.
    const auto hits = engine::Current().physics.RaycastAll({x, 10000, z}, {0, -1, 0}, 100000, groundMask);
    std::optional<float> highest;
    for (const engine::RaycastHit& hit : hits) {
        const SceneObject* parent = hit.transform->Owner().Parent();
        // The grid's own segments have colliders and would otherwise be taken for ground, holding
        // the grid at its old height. Other direct children of the owner are skipped too.
        const bool isOwn = parent && (parent == &Owner() || parent == gridRoot.Get());
        if (!isOwn) highest = std::max(highest.value_or(hit.point.y), hit.point.y);
    }
    // With nothing hit, baseHeight stands in as a world height, and FitToGround takes the origin
    // off it as well.
    return highest.value_or(baseHeight);
}

// ---- meshes -------------------------------------------------------------------------------------

AbstractSceneGrid::Area AbstractSceneGrid::AreaOf(int32_t segX, int32_t segY) const {
    // The end row and column are exclusive and cut off at the grid's edge. If SegmentX were 16 and
    // the grid had 40 rows, segment row 2 would cover rows 32 to 39.
    const int32_t firstRow = segX * SegmentX, firstColumn = segY * SegmentY;
    return {firstRow, firstColumn, std::min(firstRow + SegmentX, row),
            std::min(firstColumn + SegmentY, column)};
}

void AbstractSceneGrid::UpdateMesh() {
    // Cleared before the root is checked, so without a root the list stays empty, which is how
    // Find knows there is nothing to look up.
    segments.clear();
    if (!gridRoot) return;
    while (!gridRoot->Children().empty()) engine::DestroyImmediate(gridRoot->Children().back());
    // Segments are stored with segY running fastest. Find and FillGridColor compute with this
    // order, so it must not change alone.
    for (int32_t segX = 0; segX * SegmentX < row; ++segX)
        for (int32_t segY = 0; segY < SegmentColumns(); ++segY) segments.push_back(BuildSegment(segX, segY));
}

AbstractSceneGrid::Segment AbstractSceneGrid::BuildSegment(int32_t segX, int32_t segY) const {
    const std::string name = std::to_string(segX) + "-" + std::to_string(segY);
    const Segment segment{engine::CreateAsset<Mesh>("GridCell: " + name),
                          engine::CreateAsset<Mesh>("GridOutline: " + name)};
    Mesh& cells = *segment.cells;
    Mesh& outlines = *segment.outlines;
    const Area area = AreaOf(segX, segY);
    for (int32_t r = area.firstRow; r < area.endRow; ++r)
        for (int32_t c = area.firstColumn; c < area.endColumn; ++c) {
            // Each cell gets four vertices of its own, even where neighbours touch, so that it can
            // have its own colour and heights. Find relies on cells being added in this row and
            // column order.
            const int32_t v = int32_t(cells.vertices.size());
            for (const Corner& corner : Corners) cells.vertices.push_back(CornerPosition(r, c, corner));
            // Two triangles share the diagonal from v to v + 2. For the second cell v is 4, which
            // gives 6, 5, 4 and 4, 7, 6.
            for (int32_t index : {v + 2, v + 1, v, v, v + 3, v + 2}) cells.triangles.push_back(index);
            // Index pairs for the four edges, the last one leading back to the first corner.
            for (int32_t index : {v, v + 1, v + 1, v + 2, v + 2, v + 3, v + 3, v})
                outlines.lines.push_back(index);
        }
    constexpr float Half = 128 / 255.f;
    cells.colors.assign(cells.vertices.size(), {Half, Half, Half, 1});
    // The outline takes the same vertices in the same order, so one vertex offset fits both meshes
    // in UpdateCellHeight.
    outlines.vertices = cells.vertices;
    cells.Upload();
    outlines.Upload();

    const auto ground = AddMeshObject(segment.cells, "Kestrel/Editor/GridCell");
    ground->AddComponent<engine::MeshCollider>()->sharedMesh = segment.cells;
    AddMeshObject(segment.outlines, "Kestrel/Editor/GridOutline");
    return segment;
}

Ref<SceneObject> AbstractSceneGrid::AddMeshObject(const Ref<Mesh>& mesh, const char* shader) const {
    // Being a child of the root is what lets UpdateMesh remove the object, SetGridVisible hide it
    // and PickHeight pass over it.
    const auto object = SceneObject::Create(mesh->Name(), gridRoot);
    object->tag = "EditorOnly";
    object->AddComponent<engine::MeshFilter>()->SetSharedMesh(mesh);
    const auto code = engine::Current().resources->Load<engine::Shader>(shader);
    object->AddComponent<engine::MeshRenderer>()->SetSharedMaterial(engine::Material::Create(code));
    return object;
}

// Returns the segment that holds a cell and the cell's first vertex in it, or a null segment if
// there is no such cell. Meshes are built first if there are none. The pointer goes into the
// segment list, so it is no longer valid after UpdateMesh.
std::pair<AbstractSceneGrid::Segment*, size_t> AbstractSceneGrid::Find(int32_t atRow, int32_t atColumn) {
    if (segments.empty()) UpdateMesh();
    if (segments.empty() || !GetCell(atRow, atColumn)) return {};
    const int32_t segX = atRow / SegmentX, segY = atColumn / SegmentY;
    const Area area = AreaOf(segX, segY);
    // Counts with the clipped width of the segment, as BuildSegment does. If a segment had 16
    // columns and the grid 20, cell (1, 18) would lie in a segment 4 wide: 1 * 4 + 2 = 6, so its
    // vertices start at 24.
    const int32_t cell =
        (atRow - area.firstRow) * (area.endColumn - area.firstColumn) + atColumn - area.firstColumn;
    return {&segments[size_t(segX * SegmentColumns() + segY)], size_t(cell) * Corners.size()};
}

// ---- colours and heights ------------------------------------------------------------------------

static void Paint(Mesh& mesh, size_t firstVertex, Color32 color) {
    const engine::Color painted{float(color.r) / 255, float(color.g) / 255, float(color.b) / 255,
                                float(color.a) / 255};
    // All four corners get the same colour, so the cell shows one flat tone without blending.
    std::fill_n(mesh.colors.begin() + ptrdiff_t(firstVertex), 4, painted);
}

void AbstractSceneGrid::FillGridColor(const Fill& fill) {
    if (segments.empty()) UpdateMesh();
    // Splits the index back into segment row and column: with 3 segment columns, 7 becomes (2, 1).
    // With no segment columns the list is empty, so there is no division by zero.
    for (int32_t i = 0; i < int32_t(segments.size()); ++i)
        FillSegmentColor(i / SegmentColumns(), i % SegmentColumns(), fill);
}
void AbstractSceneGrid::FillSegmentColor(int32_t segX, int32_t segY, const Fill& fill) {
    const Area area = AreaOf(segX, segY);
    for (int32_t r = area.firstRow; r < area.endRow; ++r)
        for (int32_t c = area.firstColumn; c < area.endColumn; ++c)
            SetCellColor(r, c, ToColor32(fill(GetCell(r, c))));
}
void AbstractSceneGrid::SetCellColor(int32_t atRow, int32_t atColumn, Color32 color) {
    // A place without a cell is ignored. Only the ground mesh is painted, since outlines are given
    // no colours.
    if (const auto [segment, vertex] = Find(atRow, atColumn); segment) Paint(*segment->cells, vertex, color);
}

// Brings a cell's changed corner heights into the existing meshes without a full rebuild.
// Neighbours have their own vertices and do not move along, so they need their own call if their
// heights changed too.
void AbstractSceneGrid::UpdateCellHeight(int32_t atRow, int32_t atColumn) {
    const auto [segment, vertex] = Find(atRow, atColumn);
    if (!segment) return;
    for (const auto& mesh : {segment->cells, segment->outlines}) {
        for (size_t i = 0; i < Corners.size(); ++i)
            mesh->vertices[vertex + i].y = (*GetCell(atRow, atColumn)).*Corners[i].height;
        mesh->Upload();
    }
}

}  // namespace Kestrel
