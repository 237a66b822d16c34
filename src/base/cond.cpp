#include "base/cond.h"

#include <chrono>

namespace base {

void Cond::Wait() {
    std::unique_lock lock(m_mutex);
    m_cond.wait(lock, [this] { return m_flag; });
    m_flag = false;
}

void Cond::WaitWithTimeout(int seconds) {
    std::unique_lock lock(m_mutex);
    m_cond.wait_for(lock, std::chrono::seconds(seconds), [this] { return m_flag; });
    m_flag = false;
}

void Cond::Signal() {
    const std::lock_guard lock(m_mutex);
    m_flag = true;
    m_cond.notify_one();
}

void Cond::Reset() {
    const std::lock_guard lock(m_mutex);
    m_flag = false;
}

Sem::Sem() {
    sem_init(&m_sem, 0, 0);
}

Sem::~Sem() {
    sem_destroy(&m_sem);
}

void Sem::Reset() {
    while (sem_trywait(&m_sem) == 0) {
    }
}

void Sem::SetTimeout(int seconds) {
    m_timeout = {.tv_sec = seconds, .tv_nsec = 0};
}

int Sem::GetValue() {
    int value = 0;
    sem_getvalue(&m_sem, &value);
    return value;
}

void Signal::AddSlot(std::function<void()> slot) {
    m_slots.push_back(std::move(slot));
}

void Signal::Invoke() {
    for (size_t i = 0; i < m_slots.size(); ++i) {
        const auto slot = m_slots[i];  // a slot may add others, which moves the list
        slot();
    }
}

}  // namespace base
