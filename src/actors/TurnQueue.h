// Spreads equal work over the frames: each of those that wait has its turn after as many frames as there are
// of them, so that about one has it in a frame.
#pragma once

#include <cstdint>
#include <utility>

class TurnQueue {
public:
    // Somebody's place in a queue, left with its end.
    class Place {
    public:
        Place() = default;
        Place(const Place&) = delete;
        Place& operator=(const Place&) = delete;
        ~Place() { Leave(); }

        // Also to wait for the next turn.
        void Take(TurnQueue& wanted) {
            if (!std::exchange(queue, &wanted)) ++wanted.count;
            left = wanted.count;
        }
        void Leave() {
            if (queue) --std::exchange(queue, nullptr)->count;
        }
        // To be asked once a frame.
        bool IsTurn() { return queue && --left <= 0; }

    private:
        TurnQueue* queue = nullptr;
        int32_t left = 0;
    };

    int32_t Count() const { return count; }

private:
    int32_t count = 0;
};
