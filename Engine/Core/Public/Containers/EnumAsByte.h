#pragma once

#include "Templates/TypeHash.h"

/** Stores an unscoped enum in one byte. Scoped enums declare their size and do not need this class. */
template <typename Enum>
class TEnumAsByte
{
	static_assert(std::is_enum_v<Enum> && std::is_convertible_v<Enum, int>, "give a scoped enum a size: enum class EFoo : uint8");

public:
	using EnumType = Enum;

	constexpr TEnumAsByte() = default;
	constexpr TEnumAsByte(Enum value) : Value(uint8(value)) {}
	explicit constexpr TEnumAsByte(int32 value) : Value(uint8(value)) {}
	explicit constexpr TEnumAsByte(uint8 value) : Value(value) {}

	constexpr operator Enum() const { return Enum(Value); }
	constexpr Enum GetValue() const { return Enum(Value); }

	friend constexpr bool operator==(TEnumAsByte a, TEnumAsByte b) { return a.Value == b.Value; }
	friend constexpr bool operator==(TEnumAsByte a, Enum b) { return a.GetValue() == b; }
	friend constexpr uint32 GetTypeHash(TEnumAsByte value) { return value.Value; }

private:
	uint8 Value = 0;
};
