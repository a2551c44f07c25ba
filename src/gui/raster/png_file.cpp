/*
 * Loads and saves PNG pictures between a stream and an RBitmap. PngSession owns libpng's
 * structures and passes the stream's data through callbacks; a failure jumps from OnError back
 * into Succeeds, and Run turns it into an exception. LoadPNG needs two runs in one session, first
 * the header and then the rows, because the bitmap has to be created between them, once the size
 * is known. SavePNG does its work in one run.
 */
#include <png.h>

#include <algorithm>
#include <climits>
#include <exception>

#include "core/exception.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/image_files.h"
#include "streams/stream.h"

// libpng leaves by a long jump when it fails, and no exception may pass through it.

namespace {

constexpr const char* kPngError = "Error loading a PNG file.";
constexpr int kBestCompression = 9;

/// libpng's structures for reading or writing one picture.
class PngSession {
public:
    enum class Direction { Read, Write };

    PngSession(RStream& stream, Direction direction) : stream(stream), reads(direction == Direction::Read) {
        const auto create = reads ? png_create_read_struct : png_create_write_struct;
        png = create(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
        if (!png) throw RException("Could not initialize libpng.");
        info = png_create_info_struct(png);
        if (!info) {
            // The destructor doesn't run for an object whose constructor throws.
            Destroy();
            throw RException("Could not initialize libpng info structure.");
        }
        if (reads)
            png_set_read_fn(png, this, OnRead);
        else
            png_set_write_fn(png, this, OnWrite, OnFlush);
    }
    // libpng keeps the address of the session for its callbacks, so a copy would leave it with the
    // wrong one.
    PngSession(const PngSession&) = delete;
    PngSession& operator=(const PngSession&) = delete;
    ~PngSession() { Destroy(); }

    /// Runs `steps(png, info)`, in which nothing that has a destructor may live, and throws when libpng
    /// fails.
    template <class Steps>
    void Run(Steps&& steps) {
        if (Succeeds(steps)) return;
        // When writing, the caller gets the stream's own exception; failures in reading become
        // kPngError.
        if (streamFailure && !reads) std::rethrow_exception(streamFailure);
        throw RException(kPngError);
    }

private:
    template <class Steps>
    bool Succeeds(Steps& steps) {
        // setjmp returns 0 at first and another value when OnError jumps back. The jump may only
        // land in a function that is still running, so each run sets it anew and calls the steps
        // from here.
        if (setjmp(png_jmpbuf(png))) return false;
        steps(png, info);
        return true;
    }

    void Destroy() {
        if (reads)
            png_destroy_read_struct(&png, &info, nullptr);
        else
            png_destroy_write_struct(&png, &info);
    }

    template <class Use>
    static void UseStream(png_structp png, Use use) {
        PngSession& session = *static_cast<PngSession*>(png_get_io_ptr(png));
        try {
            return use(session.stream);
        } catch (const RException&) {
            session.streamFailure = std::current_exception();
        } catch (const std::exception&) {
            session.streamFailure = std::current_exception();
        }
        // Stands behind the handlers, because a jump out of one would skip the release of the
        // caught exception.
        png_error(png, session.reads ? "read error" : "write error");
    }
    static void OnRead(png_structp png, png_bytep data, size_t count) {
        UseStream(png, [=](RStream& stream) { stream.ReadExactly(data, count); });
    }
    static void OnWrite(png_structp png, png_bytep data, size_t count) {
        UseStream(png, [=](RStream& stream) { stream.Write(data, count); });
    }
    static void OnFlush(png_structp png) {
        UseStream(png, [](RStream& stream) { stream.Flush(); });
    }
    // libpng's own handlers would print on the host's console.
    static void OnError(png_structp png, const char*) { png_longjmp(png, 1); }
    // A warning doesn't stop the work, and its text is dropped.
    static void OnWarning(png_structp, const char*) {}

    RStream& stream;
    bool reads;
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::exception_ptr streamFailure;
};

/// Makes libpng deliver rows as a bitmap holds them, whatever the file's kind; returns how often each is
/// read.
int AskForBitmapRows(png_structp png, png_infop info) {
    const int kind = png_get_color_type(png, info);
    if (kind == PNG_COLOR_TYPE_PALETTE) png_set_palette_to_rgb(png);
    if (!(kind & PNG_COLOR_MASK_COLOR)) png_set_gray_to_rgb(png);
    png_set_strip_16(png);
    // Adds an opaque fourth byte to pixels without alpha; a picture with an alpha channel keeps
    // its own.
    png_set_filler(png, 0xFF, PNG_FILLER_AFTER);
    png_set_bgr(png);
    // An interlaced picture takes 7 passes, another 1.
    const int passes = png_set_interlace_handling(png);
    // Has to follow the requests above, so that png_get_rowbytes reports the converted rows.
    png_read_update_info(png, info);
    return passes;
}

}  // namespace

void LoadPNG(RBitmap& bitmap, RStream& stream) {
    LoadPNG(bitmap, stream, INT_MAX);
}

void LoadPNG(RBitmap& bitmap, RStream& stream, int longestSide) {
    PngSession session(stream, PngSession::Direction::Read);
    int width = 0, height = 0, passes = 0;
    session.Run([&](png_structp png, png_infop info) {
        png_read_info(png, info);
        width = png_get_image_width(png, info);
        height = png_get_image_height(png, info);
        // Checked before any bitmap of this size is created. The message itself goes no further
        // than OnError, and the caller sees kPngError.
        if (std::max(width, height) > longestSide || RBitmap::IsTooLarge(width, height))
            png_error(png, "too large");
        passes = AskForBitmapRows(png, info);
        // libpng writes whole rows straight into the bitmap, so a longer one would run past its
        // end.
        if (png_get_rowbytes(png, info) != width * sizeof(RColor)) png_error(png, "unexpected rows");
    });
    // Kept apart from `bitmap`, which stays as it was if reading the rows fails.
    RBitmap loaded(width, height);
    session.Run([&](png_structp png, png_infop) {
        // Each pass adds pixels to what the earlier ones left in the rows, so the passes must go
        // over the same bitmap.
        for (int pass = 0; pass < passes; pass++)
            for (int y = 0; y < height; y++)
                png_read_row(png, reinterpret_cast<png_bytep>(loaded.GetRow(y)), nullptr);
    });
    bitmap = std::move(loaded);
}

void SavePNG(const RBitmap& bitmap, RStream& stream) {
    if (bitmap.IsEmpty()) throw RException("Empty image cannot be saved to PNG.");
    PngSession(stream, PngSession::Direction::Write).Run([&](png_structp png, png_infop info) {
        png_set_compression_level(png, kBestCompression);
        png_set_IHDR(png, info, bitmap.GetWidth(), bitmap.GetHeight(), 8, PNG_COLOR_TYPE_RGB_ALPHA,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // RColor holds blue first, while the file has red first.
        png_set_bgr(png);
        png_write_info(png, info);
        for (int y = 0; y < bitmap.GetHeight(); y++)
            png_write_row(png, reinterpret_cast<png_const_bytep>(bitmap.GetRow(y)));
        // Rows reach the stream along the way, so a failure before this point can leave part of a
        // picture there.
        png_write_end(png, info);
    });
}
