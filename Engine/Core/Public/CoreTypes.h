#pragma once

// Basic types and macros: integers, characters, compiler hints and the export of symbols.

#include <cstddef>
#include <cstdint>
#include <type_traits>

using int8 = std::int8_t;
using int16 = std::int16_t;
using int32 = std::int32_t;
using int64 = std::int64_t;
using uint8 = std::uint8_t;
using uint16 = std::uint16_t;
using uint32 = std::uint32_t;
using uint64 = std::uint64_t;
using UPTRINT = std::uintptr_t;
using SIZE_T = std::size_t;
using TYPE_OF_NULLPTR = decltype(nullptr);

using ANSICHAR = char;
/** UTF-16 code unit. Texts are stored and compared in these units. */
using TCHAR = char16_t;
#define TEXT_PASTE(x) u##x
#define TEXT(x) TEXT_PASTE(x)

/** Returned by functions that search for an index and find none. */
enum
{
	INDEX_NONE = -1
};

enum EForceInit
{
	ForceInit,
	ForceInitToZero
};

enum ENoInit
{
	NoInit
};

#ifdef __OPTIMIZE__
	#define FORCEINLINE inline __attribute__((always_inline))
#else
	// No forced inlining in test builds: each inlined copy of a function would be instrumented separately, which makes compiling slower.
	#define FORCEINLINE inline
#endif
#define FORCENOINLINE __attribute__((noinline))
#define LIKELY(x) __builtin_expect(!!(x), 1)
#define UNLIKELY(x) __builtin_expect(!!(x), 0)

#define PLATFORM_CACHE_LINE_SIZE 64

#define DLLEXPORT __attribute__((visibility("default")))
/** Makes a symbol of the engine library visible to other libraries and programs. */
#define ENGINE_API __attribute__((visibility("default")))

template <typename Enum>
using TUnderlying = std::underlying_type_t<Enum>;

// clang-format off
/** Defines the bitwise operators for a scoped enum of flags. */
#define ENUM_CLASS_FLAGS(Enum) \
	inline constexpr Enum operator|(Enum a, Enum b) { return Enum(TUnderlying<Enum>(a) | TUnderlying<Enum>(b)); } \
	inline constexpr Enum operator&(Enum a, Enum b) { return Enum(TUnderlying<Enum>(a) & TUnderlying<Enum>(b)); } \
	inline constexpr Enum operator^(Enum a, Enum b) { return Enum(TUnderlying<Enum>(a) ^ TUnderlying<Enum>(b)); } \
	inline constexpr Enum operator~(Enum a) { return Enum(~TUnderlying<Enum>(a)); } \
	inline constexpr bool operator!(Enum a) { return !TUnderlying<Enum>(a); } \
	inline Enum& operator|=(Enum& a, Enum b) { return a = a | b; } \
	inline Enum& operator&=(Enum& a, Enum b) { return a = a & b; } \
	inline Enum& operator^=(Enum& a, Enum b) { return a = a ^ b; }
// clang-format on

template <typename Enum>
constexpr bool EnumHasAllFlags(Enum flags, Enum contains)
{
	return (TUnderlying<Enum>(flags) & TUnderlying<Enum>(contains)) == TUnderlying<Enum>(contains);
}

template <typename Enum>
constexpr bool EnumHasAnyFlags(Enum flags, Enum contains)
{
	return (TUnderlying<Enum>(flags) & TUnderlying<Enum>(contains)) != 0;
}
