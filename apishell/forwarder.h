#pragma once

#include <atomic>

#include "apishell/luApi.h"
#include "apishell/target_library.h"

namespace apishell {

/// Calls the procedure that `Target` describes, which it finds at the first call that can.
template <class Target, class Function>
struct Forwarder;

template <class Target, class Result, class... Parameters>
struct Forwarder<Target, Result(Parameters...)> {
    using Function = Result(Parameters...);

    static Result call(Parameters... arguments) {
        static std::atomic<Function*> bound = nullptr;
        if (!bound) bound = Target::library().template find<Function>(Target::name);
        if (Function* target = bound) return target(arguments...);
        return Target::template failure<Result>();
    }
};

}  // namespace apishell

// Defines the export `name`, whose declaration gives its type. A function cannot be defined from its type alone, but an
// indirect one can: the loader asks a resolver for its address, and gets that of the Forwarder.
#define LU_FORWARD_TO(exportName, targetLibrary, targetName, failureResult)         \
    namespace {                                                                     \
    struct exportName##Target {                                                     \
        static constexpr const char* name = #targetName;                            \
        static apishell::TargetLibrary& library() {                                 \
            return targetLibrary;                                                   \
        }                                                                           \
        template <class Result>                                                     \
        static Result failure() {                                                   \
            return failureResult;                                                   \
        }                                                                           \
    };                                                                              \
    }                                                                               \
    extern "C" decltype(exportName)* exportName##Resolver() {                       \
        return apishell::Forwarder<exportName##Target, decltype(exportName)>::call; \
    }                                                                               \
    LU_EXPORT decltype(exportName) exportName __attribute__((ifunc(#exportName "Resolver")))

#define LU_FORWARD(name, library, failure) LU_FORWARD_TO(name, library, name, failure)
