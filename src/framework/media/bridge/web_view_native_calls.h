// Base class for scenes that handle commands from web pages. A page sends a command by opening the URL
// "command://argument". The scene's callbackForWebViewShouldStartLoadWithRequest has to pass every URL to
// `executeNativeCall`. Any page can send commands. Before running a critical command, check which page is
// open.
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
    // A command handler. Returns true to let the phone load the URL.
    using NativeCall = std::function<bool(T&, const char* argument)>;  // usually a member function
    // Where an argument ends: at the next slash, or at the end of the URL. Use `address` for encoded data,
    // which may contain slashes.
    enum class ArgumentEnd { slash, address };

    virtual ~QVWebViewNativeCallDelegate() = default;

    // Does nothing if the command already has a handler.
    void setNativeCall(const std::string& command, NativeCall handler, ArgumentEnd end = ArgumentEnd::slash) {
        calls_.try_emplace(command, Call{std::move(handler), end});
    }
    // Runs the command in the URL and returns the result of its handler. If the URL contains no known
    // command, or a command without an argument, does nothing and returns true.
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
