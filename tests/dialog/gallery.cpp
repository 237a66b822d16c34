#include "gui/gallery.cpp"  // the settings dialogs have one of their own
