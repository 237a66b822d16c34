#pragma once

#include <chrono>
#include <deque>

#include "events/events.h"

namespace gui {

/// Finds out whom a key is for when windows come up while the user types. Each modal window has an EarlyKeys.
///
/// The rules, as the user would say them:
///
/// - A key that I press again within half a second of what it did, with no other one in between, means one
///   press: the second one answers no question, and starts no run.
/// - What I open with a key gets my keys at once: I know what comes. Only a message waits for half a second,
///   whoever opened it: it tells me something that I don't know yet.
/// - What comes up by itself gets none for half a second, since I haven't seen it. Nor does a question that
///   follows directly on another one, on a message or on the box of a job, whoever closed that. Only an edit
///   box that comes up while I am in no dialog gets my keys at once: they can be for nothing else.
/// - What I type in that time was meant for the dialog that I was in, and waits for it. Each key begins the
///   half second anew, for I don't look up before I pause. Without a dialog, or where I have opened the
///   window with a key, such a key does nothing.
/// - F1 and F3 don't begin the half second anew, so they close a message, however often I press them. Enter
///   closes it like that, too, when I have opened the message with a key.
/// - If I press F1, F3 or Enter there too early, nobody can tell what I wanted to close, nor where I believe
///   to be then. It does nothing, and what I type after it reaches no dialog until that window is gone.
/// - Keys that have waited act as if nothing had come up: also in the entries and lists that they open, and
///   in the dialog below when they close one. They end at a screen, and where one of them opens a message, a
///   question or the box of a job: I haven't seen that either.
///
/// The end of a run comes by itself, too: for half a second F3 and Enter start no other one. Screen::ShowEnd
/// sees to that, since only the screens know the engine.
class EarlyKeys {
public:
    using Clock = std::chrono::steady_clock;

    inline static std::chrono::milliseconds unseen{500};  // the half second of these rules

    enum class Kind {
        Screen,
        Box,    // like all kinds below, keeps keys that are typed while another window is over it
        Entry,  // an edit box, list or settings dialog; also gets what was typed ahead of it
        Message,
        Question,
        Job,
    };

    /// What a window does with a key.
    enum class Use { None, Some, Closes };

    /// Lives as long as an event is handled: what opens meanwhile counts as caused by it.
    class Cause {
    public:
        explicit Cause(const events::Event& event);
        ~Cause();
        Cause(const Cause&) = delete;
        Cause& operator=(const Cause&) = delete;

    private:
        const bool m_wasCalled;
    };

    // What the window goes through. `below` is the window that would get the keys without it; null for none.

    void Open(Kind kind, bool ownsKeys, EarlyKeys* below);
    void Show();          // the window can be seen from now on, perhaps again
    void Finish() const;  // the window's loop has ended
    void Close(EarlyKeys* below);

    /// Gives the next key that has waited for the window. False when there is none.
    bool GetWaiting(events::Event& key);
    bool HasWaiting() const { return !m_waiting.empty(); }

    /// Whether a key that comes from the keypad is for the window. Else it waits for the dialog, or is lost.
    bool Takes(const events::Event& key, Use use);

    /// Whether the last press is of the same key as the one before it, and came less than half a second after
    /// the user could see what that did.
    static bool IsTwice();

private:
    void Cover();
    bool IsAwaited() const;

    Kind m_kind = Kind::Screen;
    bool m_isCalled = true;               // opened by something that the user did
    std::deque<events::Event> m_waiting;  // keys for this window that were typed at another
    EarlyKeys* m_dialog = nullptr;        // gets the keys that are not for this window
    bool m_isLost = false;                // keys that are not for this window are dropped
    bool m_isTyping = false;              // the user may be typing in a dialog below
    bool m_hasKey = false;                // the last press was for this window; so are its repeats
    Clock::duration m_unseen{};           // for so long after it appears the window gets no keys
    Clock::time_point m_seenAt;           // from then on the window gets keys
};

}  // namespace gui
