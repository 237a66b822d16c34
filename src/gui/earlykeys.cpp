#include "gui/earlykeys.h"

#include <utility>

#include "gui/keys.h"

namespace gui {

namespace {

bool isCalled = true;    // the user has caused what happens now
bool wasPress = false;   // the last event was a key press that had not waited
bool hasWaited = false;  // the last event was a key that had waited
bool hasRead = false;    // since the last event a message, a question or the box of a job has closed

uint16_t lastKey = 0;  // the key pressed last, whoever it was for
EarlyKeys::Clock::time_point lastPress;
bool isTwice = false;

bool IsToBeRead(EarlyKeys::Kind kind) {
    return kind == EarlyKeys::Kind::Message || kind == EarlyKeys::Kind::Question;
}

bool IsByUser(events::Sources source) {
    return source == events::SOURCE_KEYBOARD || source == events::SOURCE_USB_PLUG ||
           source == events::SOURCE_SCREENSHOT || source == events::SOURCE_POWEROFF_REQ ||
           source == events::SOURCE_CALL_STROBO;
}

}  // namespace

EarlyKeys::Cause::Cause(const events::Event& event)
    : m_wasCalled(std::exchange(isCalled, IsByUser(event.source))) {
    wasPress = IsPress(event) && !hasWaited;
    hasRead = false;
}

EarlyKeys::Cause::~Cause() {
    isCalled = m_wasCalled;
}

// --- The window ---

void EarlyKeys::Open(Kind kind, bool ownsKeys, EarlyKeys* below) {
    const bool isOverDialog = below && below->m_kind != Kind::Screen;
    if (below) below->Cover();
    m_kind = kind;
    m_isCalled = isCalled;
    m_dialog = nullptr;
    m_isLost = false;
    bool isExpected;
    if (m_isCalled) {
        if (below) m_waiting.swap(below->m_waiting);
        isExpected = !hasWaited || kind == Kind::Entry;
        m_isTyping = kind != Kind::Screen && (hasWaited || isOverDialog);
    } else {
        if (below && !below->IsAwaited()) {
            m_dialog = below->m_dialog;
            m_isLost = below->m_isLost;
        } else if (isOverDialog) {
            m_dialog = below;
        }
        // Who has just pressed a key knows what comes next. What is typed while no dialog is open can only be
        // for the edit box that comes up.
        isExpected = wasPress || (ownsKeys && !m_dialog);
        m_isTyping = m_dialog != nullptr;
    }
    if (hasRead && IsToBeRead(kind)) isExpected = false;
    if (m_isCalled && !isExpected) m_waiting.clear();
    m_hasKey = m_isCalled && isExpected;
    m_unseen = isExpected && kind != Kind::Message ? std::chrono::milliseconds() : unseen;
    if (kind == Kind::Message) {
        if (isExpected) m_dialog = nullptr;  // then nobody is typing in a dialog
        if (wasPress && !m_dialog) m_isTyping = false;
    }
    m_seenAt = Clock::time_point::max();
}

/// Another window covers this one, whose half second begins anew afterwards if nobody can have seen it yet.
void EarlyKeys::Cover() {
    if (Clock::now() >= m_seenAt) m_unseen = {};
    m_seenAt = Clock::time_point::max();
}

/// Whether the user can have seen the window and types for it. For a job that came up by itself he doesn't.
bool EarlyKeys::IsAwaited() const {
    return m_unseen == m_unseen.zero() && (m_kind != Kind::Job || m_hasKey);
}

void EarlyKeys::Show() {
    m_seenAt = Clock::now() + m_unseen;
}

void EarlyKeys::Finish() const {
    hasRead = IsToBeRead(m_kind) || m_kind == Kind::Job;
}

void EarlyKeys::Close(EarlyKeys* below) {
    if (below) below->m_waiting.insert(below->m_waiting.end(), m_waiting.begin(), m_waiting.end());
    m_waiting.clear();
}

// --- The keys ---

bool EarlyKeys::GetWaiting(events::Event& key) {
    // The half second of a double press begins when the user can see what the key has done.
    if (wasPress) lastPress = Clock::now();
    hasWaited = m_kind != Kind::Screen && HasWaiting();
    if (hasWaited) {
        key = m_waiting.front();
        m_waiting.pop_front();
    } else if (HasWaiting()) {  // who typed them can't have seen this screen
        m_waiting.clear();
        m_unseen = unseen;
        m_hasKey = false;
        Show();
    }
    return hasWaited;
}

bool EarlyKeys::Takes(const events::Event& key, Use use) {
    if (IsPress(key)) {
        const Clock::time_point now = Clock::now();
        isTwice = std::exchange(lastKey, key.code) == key.code && now - lastPress < unseen;
        lastPress = now;
        const bool isSeen = now >= m_seenAt;
        if (isSeen) m_unseen = {};
        const bool isAnswer = m_kind == Kind::Question && use == Use::Closes;
        // However long a job takes that came up by itself, keys that it doesn't use are for the dialog.
        m_hasKey = isSeen && !(isAnswer && isTwice) && (use != Use::None || m_isCalled);
        m_isLost |= use == Use::Closes && !m_hasKey;
    }
    if (m_hasKey) return true;

    const bool mayBeTyped = use != Use::Closes || (key.code != key::F1 && key.code != key::F3);
    if (m_isTyping && mayBeTyped) m_seenAt = Clock::now() + m_unseen;
    // Of a held key only the first repeat waits: nobody sees how far it gets.
    if (m_dialog && !m_isLost && IsPressOrRepeat(key) && key.repeat < 2) m_dialog->m_waiting.push_back(key);
    return false;
}

bool EarlyKeys::IsTwice() {
    return isTwice;
}

}  // namespace gui
