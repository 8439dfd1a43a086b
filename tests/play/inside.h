// Code of a test that runs inside its game. A play-through's program is also the game that it starts, so both
// know the same functions under the same numbers; `Player::inside` sends a number and the arguments.
#pragma once

#include <span>
#include <string>
#include <tuple>
#include <type_traits>

#include "game/driver.h"
#include "play/parcel.h"

namespace game {
struct Order;
}

namespace play {

// Inside the game only: its eyes, hands and phone. For robots that would be slow by orders.
game::Driver& driver();

// What a value travels as.
template <class T>
using Packed = std::conditional_t<std::is_convertible_v<T, const char*>, std::string, T>;

using RemoteFunction = void (*)(Parcel& arguments, Parcel& result);
std::size_t registerFunction(RemoteFunction function);

template <class Function, class... Arguments>
struct RemoteCall {
    static_assert(std::is_empty_v<Function>, "it runs in another process: capture nothing, pass arguments");
    using Result = Packed<std::decay_t<std::invoke_result_t<Function, Arguments...>>>;

    static void run(Parcel& arguments, Parcel& result) {
        std::tuple<Arguments...> values{arguments.take<Arguments>()...};
        if constexpr (std::is_void_v<Result>)
            std::apply(Function{}, std::move(values));
        else
            result.put<Result>(std::apply(Function{}, std::move(values)));
    }
    // Given before main() begins, in the same order in every process of the program.
    static inline const std::size_t number = registerFunction(&run);
};

// What the game of a play-through obeys beyond the orders of the real one.
std::span<const game::Order> insideOrders();
// Reads an answer to the order "inside": fails the test for what failed in there, and gives the result.
Parcel resultOfRemoteCall(const std::string& answer);

}  // namespace play
