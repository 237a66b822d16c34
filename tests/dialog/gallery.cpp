#include "gui/gallery.cpp"  // this test program has a gallery, too, made by the same code
