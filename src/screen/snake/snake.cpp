#include "screen/snake/snake.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <utility>

#include "base/exception.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "kovra/core/filesystem.h"
#include "screen/snake/paramdialog.h"
#include "screen/snake/picturebox.h"
#include "screen/snake/snakesettings.h"
#include "text/strings.h"

namespace screen {

namespace fonts = graphic::fonts;
namespace key = gui::key;
using Coord = SnakeGame::Coord;
using Sprites = SnakeSprites;

namespace {

constexpr int statusFont = 2;
constexpr int headPeriod = 25;
constexpr int splashTime = 3;  // s

void SetTimer(events::Timer& timer, int milliseconds) {
    const int nanoseconds = milliseconds * 1'000'000;
    timer.set(0, nanoseconds, 0, nanoseconds);
}

int64_t Now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

Snake::Snake() : m_settings(std::make_unique<Settings>()) {
    m_ownsKeys = true;
    m_settings->Load();
}

Snake::~Snake() = default;

void Snake::OnBegin() {
    CreateClientCanvas();
    graphic::Picture splash;
    if (!LoadPicture(splash, "splash.png")) return Stop();
    graphic::Painter(GetCanvas()).DrawPicture(0, 0, splash);
    SetState(Splash);
    m_moveTimer.set(splashTime, 0, 0, 0);
}

void Snake::OnFocus() {
    const auto& text = text::Func;
    switch (m_state) {
        case Splash:
            return gui::desktop::setfunc("", "", "");
        case Running:
            return gui::desktop::setfunc(text.Stop, "", text.Pause);
        case Paused:
            return gui::desktop::setfunc(text.Stop, "", text.Start);
        case Ready:
            return gui::desktop::setfunc(text.Back, text.Menu, text.Start);
        case Over:
        case Table:
            return gui::desktop::setfunc("", "", text.Ok);
        case Boss:
            return;
    }
}

void Snake::SetState(State state) {
    m_state = state;
    OnFocus();
}

// --- Events ---

bool Snake::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER && event.fd == m_moveTimer.fd()) {
        if (m_state == Splash) Stop();
        if (m_state == Running) MoveSnake();
        return true;
    }
    if (event.source == events::SOURCE_TIMER && event.fd == m_headTimer.fd()) {
        m_phase = 1 - m_phase;
        graphic::Painter painter(GetCanvas());
        DrawHead(painter);
        return true;
    }
    if (gui::IsPress(event)) ProcessKey(event.code);
    return event.source == events::SOURCE_KEYBOARD;
}

void Snake::ProcessKey(uint16_t code) {
    if (code == key::Enter) return BossKey();
    switch (m_state) {
        case Running:
            return Steer(code);
        case Paused:
            if (code == key::F1) return GameOver();
            if (code != key::F2) Start();
            return;
        case Ready:
            if (code == key::F1) return Quit(0);
            return code == key::F2 ? EditSettings() : Start();
        case Over:
            if (code == key::F3) Score();
            return;
        case Table:
            if (code == key::F3) Stop();
            return;
        case Splash:
        case Boss:
            return;
    }
}

void Snake::Steer(uint16_t code) {
    switch (code) {
        case key::F1:
            return GameOver();
        case key::F3:
            return Pause();
        case key::Right:
            return m_game.Turn(SnakeGame::Right);
        case key::Down:
            return m_game.Turn(SnakeGame::Down);
        case key::Left:
            return m_game.Turn(SnakeGame::Left);
        case key::Up:
            return m_game.Turn(SnakeGame::Up);
        case key::Tab:
            return m_game.TurnLeft();
        case key::F4:
            return m_game.TurnRight();
    }
}

// --- The course of a game ---

void Snake::SetPeriod(int period) {
    m_period = period;
    SetTimer(m_moveTimer, period);
}

void Snake::StopTimers() {
    SetPeriod(0);
    SetTimer(m_headTimer, 0);
    m_phase = 0;
}

void Snake::Start() {
    m_game.ResetSpeed();
    SetPeriod(m_game.GetPeriod());
    SetTimer(m_headTimer, headPeriod);
    SetState(Running);
}

void Snake::Pause() {
    SetPeriod(0);
    SetState(Paused);
}

void Snake::Stop() {
    StopTimers();
    InitGame();
    Redraw();
    SetState(Ready);
}

void Snake::MoveSnake() {
    m_game.Move(Now());
    if (m_game.IsOver()) return GameOver();
    if (m_game.GetPeriod() != m_period) SetPeriod(m_game.GetPeriod());
    Redraw();
}

void Snake::GameOver() {
    StopTimers();
    Redraw();
    graphic::Painter painter(GetCanvas());
    graphic::Picture picture;
    if (LoadPicture(picture, "game_over.png")) {
        const int x = m_board.x + m_board.w / 2 - picture.GetWidth() / 2;
        const int y = m_board.y + m_board.h / 2 - picture.GetHeight() / 2;
        painter.DrawPicture(std::max(x, 0), std::max(y, 0), picture);
    } else {
        DrawFramedText(painter, text::Snake.GameOver, fonts::maxfont());
    }
    SetState(Over);
}

// --- Other windows ---

/// Hides the game behind a picture of honest work.
void Snake::BossKey() {
    if (m_state == Running) Pause();
    if (m_state == Splash) Stop();
    const State state = std::exchange(m_state, Boss);
    gui::PictureBox work(GetSnakeFile("bosskey.png"));
    work.SetQuitOnAnyKey(true);
    if (work.DoModal() != key::Enter) return Quit(0);
    SetState(state);
}

void Snake::ShowHelp() const {
    const std::string own = m_settings->m_skin.GetFolder() + "/help.png";
    gui::PictureBox(kovra::exists_path(own) ? own : GetSnakeFile("help.png")).DoModal();
}

void Snake::EditSettings() {
    gui::ParamDialog dialog(*m_settings);
    dialog.AddFunctionItem(text::Snake.Help, [this] { ShowHelp(); });
    if (!dialog.DoModal()) return;
    *m_settings = static_cast<const Settings&>(dialog.Get());
    InitGame();
    Redraw();
    m_settings->Save();
}

void Snake::EnterScore(HighScore& scores) const {
    gui::Editbox box;
    box.Set(text::Snake.EnterName, gui::Editbox::Text);
    if (box.DoModal() == 1) scores.Add({box.GetText(), m_game.GetScore()});
}

/// Shows the best players, and lets a new one enter his name.
void Snake::Score() {
    SetState(Table);
    const int width = GetRegion().Width();
    const int top = m_sprites.GetSize();
    graphic::Painter painter(GetCanvas());
    DrawBackground(painter, 0, GetRegion().Height());
    painter.SetColor(m_sprites.GetTextColor());
    painter.SetFont(fonts::get(fonts::maxfont()));
    painter.TextCT(width / 2, top, text::Snake.HighScore.c_str());
    int y = DrawSettings(painter, top + fonts::getheight(fonts::maxfont()));

    HighScore scores(*m_settings);
    scores.Load();
    if (scores.IsGood(m_game.GetScore())) EnterScore(scores);

    painter.SetColor(m_sprites.GetTextColor());
    painter.SetFont(fonts::get(statusFont));
    int rank = 0;
    for (const HighScore::Record& record : scores.GetRecords()) {
        const std::string name = std::to_string(++rank) + ". " + record.name;
        const std::string score = std::to_string(record.score);
        const int right = m_board.x + m_board.w - 1;
        painter.TextRT(right, y, score.c_str());
        painter.Clip(
            {m_board.x, 0, right - fonts::getwidth(statusFont, score.c_str()) - 5, GetRegion().Height()});
        painter.TextLT(m_board.x, y, name.c_str());
        painter.Unclip();
        y += fonts::getheight(statusFont);
    }
}

/// Writes for which settings the table of the best players holds. Answers where the list begins.
int Snake::DrawSettings(graphic::Painter& painter, int y) const {
    const auto describe = [](const param::Param& param) { return param.Name() + ": " + param.ToString(); };
    const std::string skin = describe(m_settings->m_skin) + ", ";
    const std::string rest = describe(m_settings->m_maze) + ", " + describe(m_settings->m_speed);

    const int width = GetRegion().Width();
    const int line = fonts::getheight(0);
    painter.SetFont(fonts::get(0));
    if (fonts::getwidth(0, (skin + rest).c_str()) < width - 2 * m_sprites.GetSize()) {
        painter.TextCT(width / 2, y, (skin + rest).c_str());
    } else {
        painter.TextCT(width / 2, y, skin.c_str());
        y += line;
        painter.TextCT(width / 2, y, rest.c_str());
    }
    return y + 2 * line;
}

// --- A new game ---

/// False, with an empty picture, when the skin doesn't have it.
bool Snake::LoadPicture(graphic::Picture& picture, const char* name) const {
    picture.Free();
    const std::string path = m_settings->m_skin.GetFolder() + "/" + name;
    return kovra::exists_path(path) && picture.Load(path);
}

void Snake::InitGame() {
    std::srand(std::time(nullptr));

    graphic::Picture sheet;
    if (!LoadPicture(sheet, "sprites.png")) {
        m_settings->m_skin = Skin();
        LoadPicture(sheet, "sprites.png");
    }
    m_sprites.Load(std::move(sheet));
    graphic::Picture banner;
    LoadPicture(banner, "baner.png");

    const int width = GetRegion().Width();
    const int height = GetRegion().Height();
    const int tile = m_sprites.GetSize();
    int columns = 0;
    int rows = 0;
    if (tile) {
        // The rows of tiles above the board: the status line and the frame.
        const int above = fonts::getheight(statusFont) / tile + 2;
        columns = (width - 1 - 2 * tile) / tile;
        rows = (height - 1 - banner.GetHeight() - tile * (above + 1)) / tile;
        m_board = {width / 2 - columns * tile / 2, above * tile, columns * tile, rows * tile};
    }
    if (columns < SnakeGame::minColumns || rows < SnakeGame::minRows) {
        const std::string text = "There is no room to play with this skin";
        gui::ShowError(text, {m_settings->m_skin.ToString()});
        throw base::Exception(text);  // which ends the window
    }
    m_game.Init(columns, rows, m_settings->m_maze.m_value, m_settings->m_speed.m_value,
                m_sprites.GetShapes());

    // What stays as it is until the next game.
    graphic::Painter painter(GetCanvas());
    DrawBackground(painter, 0, height);
    if (banner.GetHeight()) painter.DrawPicture(0, height - 1 - banner.GetHeight(), banner);
    DrawFrame(painter);
    for (const auto& [cell, wall] : m_game.GetWalls())
        DrawTile(painter, cell, Sprites::Wall(wall));
}

// --- Drawing ---

/// Fills the canvas from the pixel row `top` to above `bottom`.
void Snake::DrawBackground(graphic::Painter& painter, int top, int bottom) const {
    const int tile = m_sprites.GetSize();
    for (int y = top; y < bottom; y += tile) {
        for (int x = 0; x < GetRegion().Width(); x += tile)
            m_sprites.Draw(painter, x, y, Sprites::background);
    }
}

void Snake::DrawTile(graphic::Painter& painter, Coord cell, Sprites::Tile tile) const {
    const int size = m_sprites.GetSize();
    m_sprites.Draw(painter, m_board.x + cell.x * size, m_board.y + cell.y * size, tile);
}

void Snake::DrawFrame(graphic::Painter& painter) const {
    const int right = m_game.GetColumns();
    const int bottom = m_game.GetRows();
    for (int y = -1; y <= bottom; y++) {
        const int row = y < 0 ? -1 : y == bottom;
        for (int x = -1; x <= right; x++) {
            const int column = x < 0 ? -1 : x == right;
            if (row || column)
                DrawTile(painter, {x, y}, {Sprites::frame.column + column, Sprites::frame.row + row});
        }
    }
}

void Snake::DrawHead(graphic::Painter& painter) const {
    const SnakeGame::SnakePart& head = m_game.GetSnake().front();
    DrawTile(painter, head.cell, Sprites::floor);  // shows through where the head's picture has holes
    DrawTile(painter, head.cell, Sprites::Head(head.direction, m_game.IsFacing(), m_phase));
}

void Snake::Redraw() {
    graphic::Painter painter(GetCanvas());
    for (int y = 0; y < m_game.GetRows(); y++) {
        for (int x = 0; x < m_game.GetColumns(); x++) {
            if (!m_game.GetWalls().contains({x, y})) DrawTile(painter, {x, y}, Sprites::floor);
        }
    }

    DrawHead(painter);
    const auto& snake = m_game.GetSnake();
    for (size_t i = 1; i < snake.size(); i++) {
        const SnakeGame::SnakePart& part = snake[i];
        const SnakeGame::Direction left = snake[i - 1].direction;
        const bool isTail = i + 1 == snake.size();
        DrawTile(painter, part.cell,
                 isTail ? Sprites::Tail(left) : Sprites::Body(part.direction, left, part.swallowed));
    }

    DrawTile(painter, m_game.GetFood(), Sprites::food);
    for (const SnakeGame::Monster& monster : m_game.GetMonsters()) {
        for (int i = 0; i < 4; i++) {
            if (m_game.GetShape(monster)[i])
                DrawTile(painter, SnakeGame::Monster::Quarter(monster.cell, i),
                         Sprites::Monster(monster.kind, i));
        }
    }
    DrawStatus(painter);
}

/// The score, and how long the oldest monster will stay.
void Snake::DrawStatus(graphic::Painter& painter) const {
    const int bottom = m_board.y - m_sprites.GetSize();  // where the frame begins
    DrawBackground(painter, 0, bottom);
    painter.SetColor(m_sprites.GetTextColor());
    painter.SetFont(fonts::get(statusFont));
    const int y = bottom / 2;
    const std::string score = text::Snake.Score + ": " + std::to_string(m_game.GetScore());
    painter.TextLC(m_board.x, y, score.c_str());
    if (m_game.GetMonsters().empty()) return;
    const std::string value = std::to_string(m_game.GetMonsters().front().value);
    painter.TextRC(m_board.x + m_board.w - 1, y, value.c_str());
}

/// Writes a text on a ground of its own in the middle of the board.
void Snake::DrawFramedText(graphic::Painter& painter, const std::string& text, int font) const {
    if (fonts::getwidth(font, text.c_str()) >= m_board.w) font = 0;
    const int tile = m_sprites.GetSize();
    const int columns = m_game.GetColumns();
    const int rows = m_game.GetRows();
    const int left = (columns - (fonts::getwidth(font, text.c_str()) / tile + 1)) / 2;
    const int top = (rows - (fonts::getheight(font) / tile + 1)) / 2;
    for (int y = top; y < rows - top; y++) {
        for (int x = left; x < columns - left; x++)
            DrawTile(painter, {x, y}, Sprites::background);
    }
    painter.SetColor(m_sprites.GetTextColor());
    painter.SetFont(fonts::get(font));
    painter.TextCT(m_board.x + m_board.w / 2, m_board.y + m_board.h / 2 - fonts::getheight(font) / 2,
                   text.c_str());
}

}  // namespace screen
