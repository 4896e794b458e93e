#include "programs/playback/display/zoom.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

Zoom::Scene filling(SIZE picture, SIZE control) {
    return {picture, control, {0, 0, control.cx, control.cy}};
}

Zoom fitted(const Zoom::Scene& scene) {
    Zoom zoom;
    zoom.fit(scene);
    return zoom;
}

TEST(Zoom, KeepsThePointThatIsClicked) {
    const Zoom::Scene scene = filling({352, 240}, {704, 480});
    Zoom zoom = fitted(scene);
    zoom.zoom_in(scene, {352, 240});
    EXPECT_EQ(zoom.scale().x, 2.5f);
    EXPECT_EQ(zoom.offset(), (POINT{88, 60}));

    zoom.pan(scene, {100, 100}, {90, 500});
    EXPECT_EQ(zoom.offset(), (POINT{113, 0}));
    zoom.pan(scene, {700, 480}, {0, 0});
    EXPECT_EQ(zoom.offset(), (POINT{880 - 704, 600 - 480}));
}

TEST(Zoom, GoesInByHalvesUpToFiveAndOutToTheWholePicture) {
    const Zoom::Scene scene = filling({100, 100}, {180, 180});
    Zoom zoom = fitted(scene);
    for (const float scale : {2.3f, 2.8f, 3.3f, 3.8f, 4.3f, 4.8f, 5.3f, 5.3f}) {
        zoom.zoom_in(scene, {170, 20});
        EXPECT_FLOAT_EQ(zoom.scale().x, scale);
    }
    // Zooming out ends with the whole picture, also when this is larger than its control.
    for (const Zoom::Scene& other : {scene, filling({704, 480}, {500, 300})}) {
        zoom = fitted(other);
        for (int step = 0; step < 4; ++step) zoom.zoom_in(other, {170, 20});
        for (int step = 0; step < 6; ++step) zoom.zoom_out(other, {3, 150});
        EXPECT_EQ(zoom.scale().y, fitted(other).scale().y);
        EXPECT_EQ(zoom.offset(), POINT{});
        EXPECT_EQ(zoom.view(), other.control);
    }
}

TEST(Zoom, EnlargesFromThePicturesOwnSizeUntilItFillsTheControl) {
    const Zoom::Scene scene = filling({352, 240}, {800, 700});
    Zoom zoom = fitted(scene);
    for (const SIZE view : {SIZE{352, 240}, {528, 360}, {704, 480}, {800, 700}, {352, 240}}) {
        zoom.enlarge(scene);
        EXPECT_EQ(zoom.view(), view);
        EXPECT_FLOAT_EQ(zoom.scale().x * 352, view.cx);
    }
}

}  // namespace
}  // namespace zn
