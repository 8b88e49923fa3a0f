#include "engine/Images.h"

#include <png.h>
#include <setjmp.h>

#include <cstddef>
#include <cstdio>
// These need the two above.
#include <jerror.h>
#include <jpeglib.h>

namespace engine {

namespace {

// Refuses sizes that so few bytes can't fill, before memory is taken for them.
bool MakeRoom(Image& image, uint64_t width, uint64_t height, uint64_t mostPixels) {
    if (width == 0 || height == 0 || width > MaxImageSide || height > MaxImageSide ||
        width * height > mostPixels)
        return false;
    image.width = int32_t(width);
    image.height = int32_t(height);
    image.pixels.resize(width * height * 4);
    return true;
}

bool DecodePng(std::span<const uint8_t> bytes, Image& image) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return false;
    png.format = PNG_FORMAT_RGBA;
    // Deflate packs at most 1032 bytes into one, a byte at most 8 pixels.
    bool decoded = MakeRoom(image, png.width, png.height, uint64_t(bytes.size()) * 1032 * 8) &&
                   png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr);
    png_image_free(&png);
    return decoded;
}

struct JpegReader {
    jpeg_decompress_struct jpeg;  // first: the callbacks get its address
    jpeg_error_mgr errors;
    jpeg_progress_mgr progress;
    jmp_buf failed;
};

[[noreturn]] void FailJpeg(j_common_ptr jpeg) { longjmp(reinterpret_cast<JpegReader*>(jpeg)->failed, 1); }

void JudgeWarning(j_common_ptr jpeg, int level) {
    if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) FailJpeg(jpeg);  // cut short
}

// A small file can ask for any number of passes over a large picture.
void LimitScans(j_common_ptr jpeg) {
    if (reinterpret_cast<JpegReader*>(jpeg)->jpeg.input_scan_number > 100) FailJpeg(jpeg);
}

// Holds nothing with a destructor: errors jump out of the library.
bool DecodeJpeg(std::span<const uint8_t> bytes, Image& image) {
    JpegReader reader{};
    jpeg_decompress_struct& jpeg = reader.jpeg;
    jpeg.err = jpeg_std_error(&reader.errors);
    reader.errors.error_exit = FailJpeg;
    reader.errors.emit_message = JudgeWarning;
    if (setjmp(reader.failed)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    reader.progress.progress_monitor = LimitScans;
    jpeg.progress = &reader.progress;
    jpeg_mem_src(&jpeg, bytes.data(), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    jpeg.out_color_space = JCS_EXT_RGBA;
    // A block of 8 by 8 pixels takes a bit or more.
    if (!MakeRoom(image, jpeg.image_width, jpeg.image_height, uint64_t(bytes.size()) * 8 * 64))
        FailJpeg(j_common_ptr(&jpeg));
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = image.pixels.data() + size_t(jpeg.output_scanline) * jpeg.output_width * 4;
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_destroy_decompress(&jpeg);
    return true;
}

}  // namespace

std::optional<Image> DecodeImage(std::span<const uint8_t> bytes) {
    Image image;
    bool isPng = bytes.size() > 8 && png_sig_cmp(bytes.data(), 0, 8) == 0;
    bool isJpeg = bytes.size() > 3 && bytes[0] == 0xff && bytes[1] == 0xd8;
    if ((isPng && DecodePng(bytes, image)) || (isJpeg && DecodeJpeg(bytes, image))) return image;
    return std::nullopt;
}

}  // namespace engine
