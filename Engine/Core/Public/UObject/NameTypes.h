#pragma once

#include "Containers/StringView.h"

class FStringBuilderBase;

/** Names with fixed numbers. They can be stored as numbers. */
enum class EName : uint32
{
	None = 0,
	/** Compression format for FArchive::SerializeCompressed. Every format selects the same codec. */
	Zlib = 257,
};

inline constexpr EName NAME_None = EName::None;
inline constexpr EName NAME_Zlib = EName::Zlib;

enum EFindName
{
	/** Returns None if the text is not in the name table. Used for texts from the network, because added texts are never removed. */
	FNAME_Find,
	FNAME_Add,
};

/**
 * Convert between the number in a suffix such as "_3" and the stored number. The stored number is greater by 1, because 0 means no suffix.
 */
#define NAME_NO_NUMBER_INTERNAL 0
#define NAME_INTERNAL_TO_EXTERNAL(x) ((x)-1)
#define NAME_EXTERNAL_TO_INTERNAL(x) ((x) + 1)

/**
 * Text that can be compared, hashed and copied as fast as two integers.
 *
 * Each text is stored once in a table of the process, and is never removed. Names are not case-sensitive. They are displayed in the letter
 * case that was used first.
 *
 * A suffix such as "_3" is stored as a number: "Box_3" and `FName("Box", NAME_EXTERNAL_TO_INTERNAL(3))` are the same name. "Box3" and
 * "Box_03" have no such suffix. Names can be used on any thread, even before main is called.
 */
class ENGINE_API FName
{
public:
	constexpr FName() = default;
	constexpr FName(EName name) : ComparisonIndex(uint32(name)) {}
	FName(const TCHAR* text, EFindName find = FNAME_Add) : FName(FStringView(text), find) {}
	FName(const ANSICHAR* text, EFindName find = FNAME_Add);
	explicit FName(FStringView text, EFindName find = FNAME_Add);
	/** Creates a name from a text and a number. A suffix such as "_3" stays part of the text. */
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
	/** Compares the displayed names, without case. Negative if this name comes first, 0 if both are equal, otherwise positive. */
	int32 Compare(const FName& other) const;
	bool LexicalLess(const FName& other) const { return Compare(other) < 0; }

	/** Converts "SetDebugLevel" to "Set Debug Level". For a bool, the "b" in a name such as "bEnabled" is removed. */
	static FString NameToDisplayString(const FString& name, bool isBool);

	friend constexpr uint32 GetTypeHash(FName name) { return name.ComparisonIndex * 0x9E3779B1u + name.Number; }

private:
	uint32 ComparisonIndex = 0;
	uint32 Number = 0;
};

/** Characters that are invalid in names typed by users. */
#define INVALID_NAME_CHARACTERS TEXT("\"' ,\n\r\t")

ENGINE_API FString LexToString(const FName& name);
ENGINE_API void LexFromString(FName& out, const TCHAR* text);
