#include <benchmark/benchmark.h>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <unistd.h>
#include <vector>

#include "base/paths.h"
#include "graphic/canvas.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/messagebox.h"
#include "gui/projectbox.h"

namespace {

constexpr int PIXELS = 240 * 320;

/// The yardstick: the pixels of the screen, copied once.
void CopyScreen(benchmark::State& state) {
    std::vector<uint32_t> from(PIXELS), to(PIXELS);
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), PIXELS * sizeof(uint32_t));
        benchmark::DoNotOptimize(to.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyScreen);

class Screen : public gui::Window {
public:
    void OnBegin() override {
        const graphic::Region client = gui::desktop::Client();
        CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
    }
};

/// Composes and shows the screen with a main menu, a module, its list, a menu and a question.
void ShowFiveWindows(benchmark::State& state) {
    Screen menu, module;
    gui::Projectbox projects;
    gui::Listbox popup;
    gui::Messagebox question;
    for (int i = 0; i < 12; i++) {
        projects.Add("project", 0, false);
        popup.AddItem(gui::createListItemText("entry of the menu"));
    }
    question.Set(graphic::color::wrn, gui::Messagebox::NoYes, "Delete?");
    for (gui::Window* window : {static_cast<gui::Window*>(&menu), static_cast<gui::Window*>(&module),
                                static_cast<gui::Window*>(&projects), static_cast<gui::Window*>(&popup),
                                static_cast<gui::Window*>(&question)})
        window->BeginModeless();
    for (auto _ : state)
        gui::Window::ToScreen();
}
BENCHMARK(ShowFiveWindows);

void Fill(gui::Projectbox& projects, int rows) {
    for (int i = 0; i < rows; i++)
        projects.Add("Cooling tower " + std::to_string(i), i % 5, i % 3 == 0);
}

void OpenList(benchmark::State& state) {
    for (auto _ : state) {
        gui::Projectbox projects;
        Fill(projects, state.range(0));
        projects.BeginModeless();
        gui::Window::ToScreen();
    }
}
BENCHMARK(OpenList)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

/// Draws a list as after a key that moves the selection, without showing the screen.
void DrawList(benchmark::State& state) {
    gui::Projectbox projects;
    Fill(projects, state.range(0));
    projects.BeginModeless();
    projects.SetSel(state.range(0) / 2);
    for (auto _ : state)
        projects.OnRefresh();
}
BENCHMARK(DrawList)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    setenv("DFBARGS", "system=dummy,mode=240x320,quiet", 1);
    base::paths::fontsdir = "/usr/share/fonts/truetype/dejavu";
    if (!graphic::start(argc, argv) || !graphic::canvas::createprimary() || !graphic::fonts::init() ||
        !gui::desktop::init())
        return 1;
    benchmark::RunSpecifiedBenchmarks();
    std::fflush(nullptr);
    _exit(0);  // the display library aborts in its exit handlers
}
