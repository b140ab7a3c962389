#pragma once

#include "Misc/CString.h"

class FString;

enum class ESearchDir : uint8
{
	FromStart,
	FromEnd,
};

/**
 * View of a text that another object owns. Not zero-terminated.
 *
 * Suitable for parameters that are only read. A view must not be used after the text was changed or destroyed. By default, comparisons and
 * searches ignore the case of a to z. Only `Equals` and `Compare` are case-sensitive by default.
 */
class ENGINE_API FStringView
{
public:
	constexpr FStringView() = default;
	FStringView(const TCHAR* text);
	constexpr FStringView(const TCHAR* text, int32 length) : Text(text), Length(length) {}
	FStringView(const FString& text);

	constexpr const TCHAR* GetData() const { return Text; }
	constexpr int32 Len() const { return Length; }
	constexpr bool IsEmpty() const { return Length == 0; }
	constexpr const TCHAR& operator[](int32 index) const { return Text[index]; }
	constexpr const TCHAR* begin() const { return Text; }
	constexpr const TCHAR* end() const { return Text + Length; }

	/** Parts of the view. Counts and positions beyond its ends are clamped. */
	FStringView Left(int32 count) const;
	FStringView Right(int32 count) const;
	FStringView LeftChop(int32 count) const { return Left(Length - count); }
	FStringView RightChop(int32 count) const { return Right(Length - count); }
	FStringView Mid(int32 start, int32 count = MAX_COUNT) const;
	FStringView TrimStart() const;
	FStringView TrimEnd() const;
	FStringView TrimStartAndEnd() const { return TrimStart().TrimEnd(); }

	bool Equals(FStringView other, ESearchCase searchCase = ESearchCase::CaseSensitive) const;
	/** Returns a negative value if this text comes first, 0 if both are equal, otherwise a positive value. Compares UTF-16 code units. */
	int32 Compare(FStringView other, ESearchCase searchCase = ESearchCase::CaseSensitive) const;
	bool StartsWith(FStringView prefix, ESearchCase searchCase = ESearchCase::IgnoreCase) const;
	bool EndsWith(FStringView suffix, ESearchCase searchCase = ESearchCase::IgnoreCase) const;
	bool Contains(FStringView find, ESearchCase searchCase = ESearchCase::IgnoreCase) const
	{
		return Find(find, searchCase) != INDEX_NONE;
	}
	/** Returns the index of the first match, or INDEX_NONE. A search from the end returns the last match before `start`. */
	int32 Find(FStringView find, ESearchCase searchCase = ESearchCase::IgnoreCase, ESearchDir searchDir = ESearchDir::FromStart,
		int32 start = INDEX_NONE) const;
	bool FindChar(TCHAR c, int32& outIndex) const;
	bool FindLastChar(TCHAR c, int32& outIndex) const;

	friend bool operator==(FStringView a, FStringView b) { return a.Equals(b, ESearchCase::IgnoreCase); }
	friend bool operator<(FStringView a, FStringView b) { return a.Compare(b, ESearchCase::IgnoreCase) < 0; }

private:
	static constexpr int32 MAX_COUNT = 0x7FFFFFFF;

	const TCHAR* Text = nullptr;
	int32 Length = 0;
};

/** Texts that differ only in the case of a to z have the same hash. */
ENGINE_API uint32 GetTypeHash(FStringView text);
