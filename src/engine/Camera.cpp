/*
 * Keeps the list of enabled cameras and turns a camera's placement and lens settings into
 * matrices, which in turn carry points between world and screen. PixelRect gives the aspect, the
 * aspect shapes the projection, and the view comes from the object's position and rotation. An
 * override matrix replaces its part in all of these conversions.
 */
#include "engine/Camera.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "engine/Material.h"
#include "engine/Visuals.h"

namespace engine {

void Camera::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("clearFlags", clearFlags);
    v("orthographic", orthographic);
    v("orthographicSize", orthographicSize);
    v("fieldOfView", fieldOfView);
    v("nearClipPlane", nearClipPlane);
    v("farClipPlane", farClipPlane);
    v("depth", depth);
    v("cullingMask", cullingMask);
    v("backgroundColor", backgroundColor);
    v("rect", rect);
    v("targetTexture", targetTexture);
}

void Skybox::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("material", material);
}

void Camera::OnEnable() { Current().visuals.cameras.push_back(this); }
void Camera::OnDisable() { std::erase(Current().visuals.cameras, this); }

Ref<Camera> Camera::Main() {
    // The list is in order of enabling, so a camera that is disabled and enabled again goes behind
    // the others.
    for (Camera* camera : Current().visuals.cameras)
        if (camera->Owner().tag == "MainCamera") return camera;
    return nullptr;
}

Rect Camera::PixelRect() const {
    const Device& device = Current().device;
    float width = float(targetTexture ? targetTexture->width : device.screenWidth);
    float height = float(targetTexture ? targetTexture->height : device.screenHeight);
    // Only the size is rounded down: half of a target 1281 pixels wide gives 640, while the corner
    // may keep a fraction.
    return {rect.x * width, rect.y * height, std::floor(rect.width * width),
            std::floor(rect.height * height)};
}
float Camera::Aspect() const {
    Rect pixels = PixelRect();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4x4 Camera::WorldToCamera() const {
    if (view) return *view;
    const engine::Transform& place = Transform();
    Matrix4x4 flip;
    flip.m[2][2] = -1;
    // The scale is given as 1, so a scaled object doesn't stretch what its camera sees.
    return flip * Matrix4x4::Place(place.Position(), place.Rotation(), {1, 1, 1}).Inverse();
}
Matrix4x4 Camera::Projection() const {
    if (projection) return *projection;
    if (!orthographic) return Matrix4x4::Perspective(fieldOfView, Aspect(), nearClipPlane, farClipPlane);
    // The size is half the height: 5 with an aspect of 2 shows 20 units across and 10 up.
    float up = orthographicSize, side = up * Aspect();
    return Matrix4x4::Orthographic(-side, side, -up, up, nearClipPlane, farClipPlane);
}

Matrix4x4 Camera::ObliqueProjection(Vector4 plane) const {
    // Starts from Projection(), so an override is tilted too. Only the third row is replaced; x, y
    // and w of the result stay as they were.
    Matrix4x4 oblique = Projection(), inverse = oblique.Inverse();
    auto sign = [](float v) { return v > 0 ? 1.0f : v < 0 ? -1.0f : 0.0f; };
    // The corner of the view that lies opposite the plane.
    const float corner[4] = {sign(plane.x), sign(plane.y), 1, 1};
    float at[4];
    for (int row = 0; row < 4; ++row)
        at[row] = inverse.m[row][0] * corner[0] + inverse.m[row][1] * corner[1] +
                  inverse.m[row][2] * corner[2] + inverse.m[row][3] * corner[3];
    float depth = plane.x * at[0] + plane.y * at[1] + plane.z * at[2] + plane.w * at[3];
    if (depth == 0) return oblique;
    // The third and fourth rows now add up to the scaled plane. On the plane that sum is 0, so z =
    // -w, the near end. At the corner, where w is 1, the sum is 2, so z = 1, the far end.
    const float by = 2 / depth, scaled[4] = {plane.x * by, plane.y * by, plane.z * by, plane.w * by};
    for (int column = 0; column < 4; ++column) oblique.m[2][column] = scaled[column] - oblique.m[3][column];
    return oblique;
}

Vector3 Camera::WorldToScreenPoint(Vector3 world) const {
    Vector3 seen = WorldToCamera().Point(world), clip = Projection().Project(seen);
    Rect pixels = PixelRect();
    // Clip 0 is the middle: in a picture 800 wide that starts at 0, x becomes 400. The camera
    // looks along -z, so the negated z is positive in front of it.
    return {pixels.x + (clip.x + 1) / 2 * pixels.width, pixels.y + (clip.y + 1) / 2 * pixels.height, -seen.z};
}
Vector3 Camera::ScreenToWorldPoint(Vector3 screen) const {
    Rect pixels = PixelRect();
    // An empty picture would divide by zero below.
    if (pixels.width <= 0 || pixels.height <= 0) return Transform().Position();
    Matrix4x4 lens = Projection();
    // screen.z is a distance, but the inverse projection needs a clip depth, so a point on the
    // axis at that distance is projected first to get it.
    float depth = lens.Project({0, 0, -screen.z}).z;
    Vector3 clip{(screen.x - pixels.x) / pixels.width * 2 - 1, (screen.y - pixels.y) / pixels.height * 2 - 1,
                 depth};
    return WorldToCamera().Inverse().Point(lens.Inverse().Project(clip));
}

void Camera::Render() { Current().graphics->RenderNow(*this); }

}  // namespace engine
