#pragma once

#include <new>
#include <sys/mman.h>

/// An object that the test shares with the program, which runs in another process.
template <class T>
class Shared {
public:
    Shared() : m_object(new (Map()) T) {}
    ~Shared() { munmap(m_object, sizeof(T)); }
    Shared(const Shared&) = delete;
    Shared& operator=(const Shared&) = delete;

    T& operator*() const { return *m_object; }
    T* operator->() const { return m_object; }

private:
    static void* Map() {
        return mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    }

    T* const m_object;
};
