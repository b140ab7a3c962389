#pragma once

#include "CoreTypes.h"

#include <compare>

class FString;

enum class EGuidFormats
{
	/** 32 hexadecimal digits. */
	Digits,
	/** 32 digits, grouped as 8-4-4-4-12. */
	DigitsWithHyphens,
	/** Like DigitsWithHyphens, but in braces. */
	DigitsWithHyphensInBraces,
	/** 22 characters: letters, digits, "-" and "_". Valid in file names. */
	Short,
};

/** Globally unique id of 128 bits. All zero means no id. */
struct ENGINE_API FGuid
{
	uint32 A = 0;
	uint32 B = 0;
	uint32 C = 0;
	uint32 D = 0;

	constexpr FGuid() = default;
	constexpr FGuid(uint32 a, uint32 b, uint32 c, uint32 d) : A(a), B(b), C(c), D(d) {}
	/** Any thread may call this. */
	static FGuid NewGuid();

	constexpr auto operator<=>(const FGuid&) const = default;
	constexpr uint32& operator[](int32 i) { return i == 0 ? A : i == 1 ? B : i == 2 ? C : D; }
	constexpr uint32 operator[](int32 i) const { return i == 0 ? A : i == 1 ? B : i == 2 ? C : D; }
	constexpr bool IsValid() const { return (A | B | C | D) != 0; }
	void Invalidate() { *this = FGuid(); }

	FString ToString(EGuidFormats format = EGuidFormats::Digits) const;
	/** Parses every format of ToString. Returns false and does not change `out` for any other text. */
	static bool Parse(const FString& text, FGuid& out);
};

ENGINE_API uint32 GetTypeHash(const FGuid& guid);
