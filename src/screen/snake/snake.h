#pragma once

#include <memory>
#include <string>

#include "events/timer.h"
#include "screen/screen.h"
#include "screen/snake/snakegame.h"
#include "screen/snake/snakesprites.h"

namespace screen {

/// A game of snake for the way home from the machine.
class Snake : public Screen {
public:
    // In snakesettings.h.
    class Speed;
    class Maze;
    class Skin;
    class Settings;
    class HighScore;

    Snake();
    ~Snake() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;

private:
    enum State { Splash, Running, Paused, Ready, Over, Table, Boss };

    void SetState(State state);
    void ProcessKey(uint16_t code);
    void Steer(uint16_t code);

    void Start();
    void Pause();
    void Stop();  // ends the game, and prepares the next one
    void GameOver();
    void MoveSnake();
    void SetPeriod(int period);
    void StopTimers();

    void BossKey();
    void ShowHelp() const;
    void EditSettings();
    void Score();
    void EnterScore(HighScore& scores) const;

    bool LoadPicture(graphic::Picture& picture, const char* name) const;
    void InitGame();

    void Redraw();
    void DrawBackground(graphic::Painter& painter, int top, int bottom) const;
    void DrawFrame(graphic::Painter& painter) const;
    void DrawTile(graphic::Painter& painter, SnakeGame::Coord cell, SnakeSprites::Tile tile) const;
    void DrawHead(graphic::Painter& painter) const;
    void DrawStatus(graphic::Painter& painter) const;
    void DrawFramedText(graphic::Painter& painter, const std::string& text, int font) const;
    int DrawSettings(graphic::Painter& painter, int y) const;

    State m_state = Ready;
    std::unique_ptr<Settings> m_settings;
    SnakeGame m_game;
    SnakeSprites m_sprites;
    graphic::Rectangle m_board;  // where the board is on the canvas

    events::Timer m_moveTimer;
    events::Timer m_headTimer;
    int m_period = 0;  // ms from one move to the next; 0 while the snake rests
    int m_phase = 0;   // the head has two pictures that take turns
};

}  // namespace screen
