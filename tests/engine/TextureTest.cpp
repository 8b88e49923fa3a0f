/*
 * Makes small PNG and JPEG pictures in memory with libpng and libjpeg and feeds them to the
 * engine's decoder. Both encoders take their pixels from one function, so the same expectations
 * hold for either format. The first test loads whole pictures into a texture, the second gives the
 * decoder oversized, cut and altered ones.
 */
#include "engine/Texture.h"

#include <gtest/gtest.h>
#include <png.h>

#include <cstdio>
#include <cstdlib>
// This one needs the two above.
#include <jpeglib.h>

#include "engine/Images.h"
#include "support/TestEngine.h"

using namespace engine;
using Bytes = std::vector<uint8_t>;

namespace {

// Red rising to the right, green downwards.
Bytes Picture(int width, int height) {
    Bytes pixels;
    // Steps of 8 keep neighbours apart. The values start again at 0 from the 33rd pixel on, since
    // 32 * 8 = 256 doesn't fit a byte.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) pixels.insert(pixels.end(), {uint8_t(x * 8), uint8_t(y * 8), 0});
    return pixels;
}

Bytes Png(int width, int height) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(width);
    png.height = png_uint_32(height);
    png.format = PNG_FORMAT_RGB;
    png_alloc_size_t size = 0;
    Bytes pixels = Picture(width, height);
    // Without memory this call only finds out the size, which the second call needs for its
    // buffer. The row stride of 0 means that rows follow each other without gaps.
    png_image_write_to_memory(&png, nullptr, &size, 0, pixels.data(), 0, nullptr);
    Bytes bytes(size);
    png_image_write_to_memory(&png, bytes.data(), &size, 0, pixels.data(), 0, nullptr);
    return bytes;
}

Bytes Jpeg(int width, int height) {
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors;
    // The error handler has to be set before the compressor is created, since creating it may
    // already report errors.
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* memory = nullptr;
    unsigned long size = 0;
    // Starting from null, the library allocates the memory itself and leaves it to the caller to
    // free.
    jpeg_mem_dest(&jpeg, &memory, &size);
    jpeg.image_width = JDIMENSION(width);
    jpeg.image_height = JDIMENSION(height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 100, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    Bytes pixels = Picture(width, height);
    for (int y = 0; y < height; ++y) {
        JSAMPROW row = &pixels[size_t(y * width * 3)];
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    // The pointer and size are final only after jpeg_finish_compress, and the bytes must be copied
    // before the memory is freed.
    Bytes bytes(memory, memory + size);
    free(memory);
    return bytes;
}

TEST(TextureTest, TakesOnThePicture) {
    test::TestEngine world;
    for (const Bytes& bytes : {Png(20, 10), Jpeg(20, 10)}) {
        auto texture = CreateAsset<Texture>();
        ASSERT_TRUE(texture->LoadImage(bytes));
        EXPECT_EQ(texture->width, 20);
        EXPECT_EQ(texture->height, 10);
        ASSERT_EQ(texture->pixels.size(), 800u);
        // Column 16 of the last row: red 16 * 8 = 128 and green 9 * 8 = 72. An upside down picture
        // would have green 0 here. The margin of 8 is for what JPEG loses.
        const uint8_t* pixel = &texture->pixels[(9 * 20 + 16) * 4];
        EXPECT_NEAR(pixel[0], 128, 8);
        EXPECT_NEAR(pixel[1], 72, 8);
        EXPECT_NEAR(pixel[2], 0, 8);
        EXPECT_EQ(pixel[3], 255);
        // Four bytes are no picture; the refusal must leave the one loaded before in place.
        EXPECT_FALSE(texture->LoadImage(Bytes(bytes.begin(), bytes.begin() + 4)));
        EXPECT_EQ(texture->width, 20);
    }
}

TEST(TextureTest, BrokenPicturesAreRefused) {
    EXPECT_FALSE(DecodeImage({}));
    EXPECT_FALSE(DecodeImage(Png(MaxImageSide + 1, 1)));
    EXPECT_FALSE(DecodeImage(Jpeg(MaxImageSide + 1, 1)));
    for (const Bytes& whole : {Png(40, 40), Jpeg(40, 40)}) {
        // Cuts within the last 16 bytes aren't tried, since all the pixels may be there by then.
        for (size_t size = 0; size + 16 < whole.size(); size += 7) {
            Bytes cut(whole.begin(),
                      whole.begin() + long(size));  // its own memory, so that any overrun shows
            EXPECT_FALSE(DecodeImage(cut)) << size;
        }
        for (size_t at = 0; at < whole.size(); ++at)
            for (uint8_t flip : {0x01, 0x80, 0xff}) {
                // Flips the lowest, the highest or all bits of one byte. The result may decode or
                // be refused, but the pixels must match the size that the image claims.
                Bytes changed = whole;
                changed[at] ^= flip;
                auto image = DecodeImage(changed).value_or(Image());
                EXPECT_EQ(image.pixels.size(), size_t(image.width) * size_t(image.height) * 4);
            }
    }
}

}  // namespace
