// How a web page speaks to the scene that shows it: the page goes to the address "command://argument", and
// the scene's callbackForWebViewShouldStartLoadWithRequest hands every address to executeNativeCall. Any page
// can send commands; a scene whose commands matter first looks which page it shows.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace tamselBase {

template <class T>
class QVWebViewNativeCallDelegate {
public:
    // Gives the answer for the page: true lets it go on.
    using NativeCall = std::function<bool(T&, const char* argument)>;  // a member of T, or of a base
    // Encoded data may hold slashes of its own.
    enum class ArgumentEnd { slash, address };

    virtual ~QVWebViewNativeCallDelegate() = default;

    // A command that is known already keeps its handler.
    void setNativeCall(const std::string& command, NativeCall handler, ArgumentEnd end = ArgumentEnd::slash) {
        calls_.try_emplace(command, Call{std::move(handler), end});
    }
    // True for ordinary addresses, and for commands without an argument, which do nothing.
    bool executeNativeCall(const char* url) {
        const std::string_view address = url ? url : "";
        const std::size_t begin = std::min(address.find_first_not_of(":/"), address.size());
        const std::size_t end = std::min(address.find_first_of(":/", begin), address.size());
        const auto found = calls_.find(address.substr(begin, end - begin));
        const std::size_t from = address.find_first_not_of('/', end + 1);
        if (found == calls_.end() || from == std::string_view::npos) return true;
        const Call call = found->second;
        std::string argument(address.substr(from));
        if (call.end == ArgumentEnd::slash) argument.resize(std::min(argument.find('/'), argument.size()));
        return call.handler(static_cast<T&>(*this), argument.c_str());
    }

private:
    struct Call {
        NativeCall handler;
        ArgumentEnd end;
    };
    std::map<std::string, Call, std::less<>> calls_;
};

}  // namespace tamselBase
