#include "events/keys.h"

#include <linux/input-event-codes.h>

namespace events {

namespace {

/// The characters of keys whose codes follow one another.
struct Row {
    uint16_t first;
    const char* characters;
};
constexpr Row numberRows[] = {{KEY_1, "1234567890"}, {KEY_DOT, "."}, {KEY_KP7, "789-456+1230."}};
constexpr Row letterRows[] = {{KEY_Q, "qwertyuiop"}, {KEY_A, "asdfghjkl"}, {KEY_Z, "zxcvbnm"}};

constexpr void Put(KeyTable& table, const Row& row, char shift = 0) {
    for (int i = 0; row.characters[i]; ++i)
        table[row.first + i][0] = row.characters[i] + shift;
}

constexpr KeyTable MakeTable(char shift) {
    KeyTable table = {};
    for (const Row& row : numberRows)
        Put(table, row);
    for (const Row& row : letterRows)
        Put(table, row, shift);
    Put(table, {KEY_SPACE, " "});
    return table;
}

const char* Find(const KeyTable& table, uint16_t code) {
    return code < table.size() && table[code][0] ? table[code] : nullptr;
}

}  // namespace

constexpr KeyTable keysLower = MakeTable(0);
constexpr KeyTable keysUpper = MakeTable('A' - 'a');

const char* keyLower(uint16_t code) {
    return Find(keysLower, code);
}

const char* keyUpper(uint16_t code) {
    return Find(keysUpper, code);
}

void initNums(KeyTable& table) {
    for (const Row& row : numberRows)
        Put(table, row);
}

}  // namespace events
