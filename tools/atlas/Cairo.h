// Handles of the drawing library that let go of themselves.
#pragma once

#include <memory>

#include <cairo.h>

// Gives back Cairo surfaces, contexts and patterns through whichever overload fits the pointer, so
// one deleter serves the three handles, also when an exception ends a scope.
struct CairoRelease {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
    void operator()(cairo_pattern_t* pattern) const { cairo_pattern_destroy(pattern); }
};
using CairoSurface = std::unique_ptr<cairo_surface_t, CairoRelease>;
using CairoContext = std::unique_ptr<cairo_t, CairoRelease>;
using CairoPattern = std::unique_ptr<cairo_pattern_t, CairoRelease>;
