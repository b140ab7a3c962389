#pragma once

#include "Containers/StringView.h"

class FStringBuilderBase;

/** Names whose numbers are fixed, so that they can be written down as numbers. */
enum class EName : uint32
{
	None = 0,
	/** The compression format of saved games and blueprints. */
	Zlib = 257,
};

inline constexpr EName NAME_None = EName::None;
inline constexpr EName NAME_Zlib = EName::Zlib;

enum EFindName
{
	/** Gives None for a text that is no name yet; keeps outside data from filling the table. */
	FNAME_Find,
	FNAME_Add,
};

/** The number a name holds for the suffix "_3", and back. */
#define NAME_NO_NUMBER_INTERNAL 0
#define NAME_INTERNAL_TO_EXTERNAL(x) ((x)-1)
#define NAME_EXTERNAL_TO_INTERNAL(x) ((x) + 1)

/**
 * A text to compare, hash and copy at the price of two integers.
 *
 * The text stands once in a table for the whole process and never leaves it, so names are for what recurs: keys, tags, objects.
 * Case does not matter; each text is shown as it was first spelt. A suffix like "_3" is kept as a number: "Box_3" from a literal
 * and `FName("Box", NAME_EXTERNAL_TO_INTERNAL(3))` are one name, while "Box3" and "Box_03" are plain texts.
 * Names may be made, compared and printed on any thread, and before main.
 */
class ENGINE_API FName
{
public:
	constexpr FName() = default;
	constexpr FName(EName name) : ComparisonIndex(uint32(name)) {}
	FName(const TCHAR* text, EFindName find = FNAME_Add) : FName(FStringView(text), find) {}
	FName(const ANSICHAR* text, EFindName find = FNAME_Add);
	explicit FName(FStringView text, EFindName find = FNAME_Add);
	/** The text as it stands, without looking for a suffix, and any number. */
	FName(const TCHAR* text, uint32 number);
	constexpr FName(const FName& text, uint32 number) : ComparisonIndex(text.ComparisonIndex), Number(number) {}

	constexpr bool IsNone() const { return ComparisonIndex == 0 && Number == 0; }
	constexpr uint32 GetComparisonIndex() const { return ComparisonIndex; }
	constexpr uint32 GetNumber() const { return Number; }

	FString ToString() const;
	void ToString(FString& out) const;
	void AppendString(FString& out) const;
	void AppendString(FStringBuilderBase& out) const;

	constexpr bool operator==(const FName& other) const = default;
	constexpr bool operator==(EName name) const { return ComparisonIndex == uint32(name) && Number == 0; }
	/** Below, at or above 0 in the order of the printed names, without case. */
	int32 Compare(const FName& other) const;
	bool LexicalLess(const FName& other) const { return Compare(other) < 0; }

	/** "SetDebugLevel" as people read it: "Set Debug Level". The "b" of a truth value like "bEnabled" is left out. */
	static FString NameToDisplayString(const FString& name, bool isBool);

	friend constexpr uint32 GetTypeHash(FName name) { return name.ComparisonIndex * 0x9E3779B1u + name.Number; }

private:
	uint32 ComparisonIndex = 0;
	uint32 Number = 0;
};

/** Characters that a name typed by people may not hold. */
#define INVALID_NAME_CHARACTERS TEXT("\"' ,\n\r\t")

ENGINE_API FString LexToString(const FName& name);
ENGINE_API void LexFromString(FName& out, const TCHAR* text);
