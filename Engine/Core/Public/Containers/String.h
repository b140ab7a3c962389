#pragma once

#include "Containers/Array.h"
#include "Containers/StringView.h"
#include "Misc/StringFormat.h"

/**
 * Text that owns its characters, in UTF-16. `*String` returns it as a zero-terminated text.
 *
 * Comparisons and searches ignore the case of a to z unless `ESearchCase::CaseSensitive` is given. Only `Equals` and
 * `Compare` are case-sensitive by default. Hash and equality agree, so strings can be used as keys.
 */
class ENGINE_API FString
{
public:
	FString() = default;
	FString(const TCHAR* text);
	explicit FString(FStringView text);
	/** Converts UTF-8 text. */
	explicit FString(const ANSICHAR* text);
	FString& operator=(const TCHAR* text);

	const TCHAR* operator*() const { return Data.Num() ? Data.GetData() : TEXT(""); }
	int32 Len() const { return Data.Num() ? Data.Num() - 1 : 0; }
	bool IsEmpty() const { return Data.Num() <= 1; }
	bool IsValidIndex(int32 index) const { return index >= 0 && index < Len(); }
	TCHAR& operator[](int32 index) { return Data[index]; }
	const TCHAR& operator[](int32 index) const { return Data[index]; }
	TCHAR* begin() { return Data.GetData(); }
	TCHAR* end() { return Data.GetData() + Len(); }
	const TCHAR* begin() const { return Data.GetData(); }
	const TCHAR* end() const { return Data.GetData() + Len(); }
	/** Returns the characters and the terminating zero, which callers must not remove. Empty if the string is empty. */
	TArray<TCHAR>& GetCharArray() { return Data; }
	const TArray<TCHAR>& GetCharArray() const { return Data; }

	/** `Empty` frees the memory, `Reset` keeps it. */
	void Empty() { Data.Empty(); }
	void Reset(int32 reserve = 0);
	void Reserve(int32 length);

	// Formatting and appending
	/** Formats text like printf of the C library; see Misc/StringFormat.h. Strings are passed as `*String`. */
	template <typename... Args>
	static FString Printf(const TCHAR* format, Args... args)
	{
		return PrintfImpl(format, {args...});
	}
	FString& Append(FStringView text);
	FString& AppendChar(TCHAR c);
	FString& operator+=(FStringView text) { return Append(text); }
	FString& operator+=(TCHAR c) { return AppendChar(c); }
	/** Joins two parts of a path with exactly one slash between them. */
	FString& operator/=(FStringView path);
	void RemoveAt(int32 index, int32 count = 1);

	static FString FromInt(int32 number);
	/** Formats a number like "%f", without trailing zeros, but with at least `minFractionalDigits` digits after the decimal point. */
	static FString SanitizeFloat(double number, int32 minFractionalDigits = 1);
	static FString Chr(TCHAR c) { return FString(FStringView(&c, 1)); }
	template <typename Range>
	static FString Join(const Range& range, const TCHAR* separator)
	{
		return JoinBy(
			range, separator, [](const auto& element) -> const auto& { return element; });
	}
	template <typename Range, typename ToString>
	static FString JoinBy(const Range& range, const TCHAR* separator, const ToString& toString)
	{
		FString result;
		const TCHAR* between = TEXT("");
		for (const auto& element : range)
		{
			result += between;
			result += toString(element);
			between = separator;
		}
		return result;
	}

	// Substrings. Counts and positions beyond the ends are clamped.
	FString Left(int32 count) const { return FString(View().Left(count)); }
	FString LeftChop(int32 count) const { return FString(View().LeftChop(count)); }
	FString Right(int32 count) const { return FString(View().Right(count)); }
	FString RightChop(int32 count) const { return FString(View().RightChop(count)); }
	FString Mid(int32 start) const { return FString(View().Mid(start)); }
	FString Mid(int32 start, int32 count) const { return FString(View().Mid(start, count)); }
	FString TrimStart() const { return FString(View().TrimStart()); }
	FString TrimEnd() const { return FString(View().TrimEnd()); }
	FString TrimStartAndEnd() const { return FString(View().TrimStartAndEnd()); }
	void TrimStartAndEndInline();
	/** Returns the text with spaces appended until it has `length` characters. */
	FString RightPad(int32 length) const;
	FString ToLower() const;
	FString ToUpper() const;

	// Comparison and search
	bool Equals(FStringView other, ESearchCase searchCase = ESearchCase::CaseSensitive) const
	{
		return View().Equals(other, searchCase);
	}
	int32 Compare(FStringView other, ESearchCase searchCase = ESearchCase::CaseSensitive) const
	{
		return View().Compare(other, searchCase);
	}
	bool Contains(FStringView find, ESearchCase searchCase = ESearchCase::IgnoreCase, ESearchDir = ESearchDir::FromStart) const
	{
		return View().Contains(find, searchCase);
	}
	int32 Find(FStringView find, ESearchCase searchCase = ESearchCase::IgnoreCase, ESearchDir searchDir = ESearchDir::FromStart,
		int32 start = INDEX_NONE) const
	{
		return View().Find(find, searchCase, searchDir, start);
	}
	bool FindChar(TCHAR c, int32& outIndex) const { return View().FindChar(c, outIndex); }
	bool FindLastChar(TCHAR c, int32& outIndex) const { return View().FindLastChar(c, outIndex); }
	bool StartsWith(FStringView prefix, ESearchCase searchCase = ESearchCase::IgnoreCase) const
	{
		return View().StartsWith(prefix, searchCase);
	}
	bool EndsWith(FStringView suffix, ESearchCase searchCase = ESearchCase::IgnoreCase) const
	{
		return View().EndsWith(suffix, searchCase);
	}
	/** Returns true for an optional sign and digits with at most one decimal point. False if the text is empty. */
	bool IsNumeric() const { return !IsEmpty() && FCString::IsNumeric(**this); }

	// Modification
	FString Replace(const TCHAR* from, const TCHAR* to, ESearchCase searchCase = ESearchCase::IgnoreCase) const;
	/** Returns the number of replacements. */
	int32 ReplaceInline(const TCHAR* from, const TCHAR* to, ESearchCase searchCase = ESearchCase::IgnoreCase);
	bool RemoveFromStart(FStringView prefix, ESearchCase searchCase = ESearchCase::IgnoreCase);
	bool RemoveFromEnd(FStringView suffix, ESearchCase searchCase = ESearchCase::IgnoreCase);
	/** Escapes backslashes, quotes and control characters with a backslash. `FParse::QuotedString` reads the result back. */
	FString ReplaceCharWithEscapedChar() const;

	// Functions that split a text
	/** Splits the text at the first or last `at`. Returns false and changes nothing if there is none. `left` and `right` may be null. */
	bool Split(FStringView at, FString* left, FString* right, ESearchCase searchCase = ESearchCase::IgnoreCase,
		ESearchDir searchDir = ESearchDir::FromStart) const;
	/**
	 * Split the text into pieces and return their number. ParseIntoArrayLines splits at line ends, ParseIntoArrayWS at blanks. Both skip
	 * empty pieces.
	 */
	int32 ParseIntoArray(TArray<FString>& out, const TCHAR* delimiter, bool cullEmpty = true) const;
	int32 ParseIntoArrayLines(TArray<FString>& out) const;
	int32 ParseIntoArrayWS(TArray<FString>& out) const;

	friend FString operator+(const FString& a, const FString& b) { return Concat(a, b); }
	friend FString operator+(const FString& a, const TCHAR* b) { return Concat(a, b); }
	friend FString operator+(const TCHAR* a, const FString& b) { return Concat(a, b); }
	friend FString operator+(const FString& a, TCHAR b) { return Concat(a, FStringView(&b, 1)); }
	friend FString operator+(FString&& a, const FString& b) { return static_cast<FString&&>(a.Append(b)); }
	friend FString operator+(FString&& a, const TCHAR* b) { return static_cast<FString&&>(a.Append(b)); }
	friend FString operator+(FString&& a, TCHAR b) { return static_cast<FString&&>(a.AppendChar(b)); }
	friend FString operator/(const FString& a, const FString& b) { return FString(a) /= b; }
	friend FString operator/(const FString& a, const TCHAR* b) { return FString(a) /= b; }
	friend FString operator/(const TCHAR* a, const FString& b) { return FString(a) /= b; }

	friend bool operator==(const FString& a, const FString& b) { return a.Equals(b, ESearchCase::IgnoreCase); }
	friend bool operator==(const FString& a, const TCHAR* b) { return a.Equals(b, ESearchCase::IgnoreCase); }
	friend bool operator<(const FString& a, const FString& b) { return a.Compare(b, ESearchCase::IgnoreCase) < 0; }
	friend bool operator>(const FString& a, const FString& b) { return b < a; }
	friend bool operator<=(const FString& a, const FString& b) { return !(b < a); }
	friend bool operator>=(const FString& a, const FString& b) { return !(a < b); }

private:
	FStringView View() const { return FStringView(Data.GetData(), Len()); }
	static FString PrintfImpl(const TCHAR* format, std::initializer_list<FFormatArgument> arguments);
	int32 ParseIntoPieces(TArray<FString>& out, bool (*isDelimiter)(TCHAR)) const;
	static FString Concat(FStringView a, FStringView b);

	TArray<TCHAR> Data;
};

template <>
struct TIsTriviallyRelocatable<FString> : std::true_type
{
};

inline FStringView::FStringView(const FString& text) : Text(text.GetCharArray().GetData()), Length(text.Len()) {}

inline uint32 GetTypeHash(const FString& text)
{
	return GetTypeHash(FStringView(text));
}

/** Conversions between values and text, for templates that handle any type of value. */
ENGINE_API FString LexToString(int32 value);
ENGINE_API FString LexToString(uint32 value);
ENGINE_API FString LexToString(int64 value);
ENGINE_API FString LexToString(uint64 value);
ENGINE_API FString LexToString(float value);
ENGINE_API FString LexToString(double value);
ENGINE_API FString LexToString(bool value);
inline FString LexToString(FString value)
{
	return value;
}
inline FString LexToString(const TCHAR* value)
{
	return value;
}

/** Parses an integer. Returns 0 for other text, and the nearest valid value for numbers out of range. */
template <typename Integer>
requires std::is_integral_v<Integer>
void LexFromString(Integer& out, const TCHAR* text)
{
	if constexpr (std::is_same_v<Integer, uint64>)
	{
		out = FCString::Strtoui64(text, nullptr, 10);
	}
	else
	{
		constexpr int64 lowest = TNumericLimits<Integer>::Min(), highest = TNumericLimits<Integer>::Max();
		const int64 value = FCString::Atoi64(text);
		out = Integer(value < lowest ? lowest : value > highest ? highest : value);
	}
}
ENGINE_API void LexFromString(float& out, const TCHAR* text);
ENGINE_API void LexFromString(double& out, const TCHAR* text);
ENGINE_API void LexFromString(bool& out, const TCHAR* text);
inline void LexFromString(FString& out, const TCHAR* text)
{
	out = text;
}
