#include "Containers/String.h"

#include "Misc/Char.h"
#include "Misc/StringBuilder.h"
#include "Templates/Utility.h"

#include <cstring>

FString::FString(const TCHAR* text) : FString(FStringView(text)) {}

FString::FString(FStringView text)
{
	Append(text);
}

FString::FString(const ANSICHAR* text)
{
	if (text)
	{
		TStringBuilder<256> wide;
		wide.AppendUtf8(text, int32(std::strlen(text)));
		Append(wide);
	}
}

FString& FString::operator=(const TCHAR* text)
{
	// Copies the text first, because it may be part of this string.
	return *this = FString(text);
}

void FString::Reset(int32 reserve)
{
	Data.Reset(reserve ? reserve + 1 : 0);
}

void FString::Reserve(int32 length)
{
	if (length > 0)
	{
		Data.Reserve(length + 1);
	}
}

FString FString::PrintfImpl(const TCHAR* format, std::initializer_list<FFormatArgument> arguments)
{
	TStringBuilder<512> text;
	FormatText(text, format, arguments);
	return FString(text);
}

FString FString::Concat(FStringView a, FStringView b)
{
	FString result;
	result.Reserve(a.Len() + b.Len());
	result.Append(a);
	result.Append(b);
	return result;
}

FString& FString::Append(FStringView text)
{
	if (!text.IsEmpty())
	{
		// `text` may be a part of this string. Its address changes if this string gets new memory.
		const int32 length = Len();
		const int64 place = text.GetData() - Data.GetData();
		const bool isOwn = place >= 0 && place < length;
		Data.AddUninitialized(length ? text.Len() : text.Len() + 1 - Data.Num());
		std::memmove(Data.GetData() + length, isOwn ? Data.GetData() + place : text.GetData(), text.Len() * sizeof(TCHAR));
		Data.Last() = 0;
	}
	return *this;
}

FString& FString::AppendChar(TCHAR c)
{
	return Append(FStringView(&c, 1));
}

FString& FString::operator/=(FStringView path)
{
	const bool has = !IsEmpty() && (*this)[Len() - 1] == '/';
	const bool brings = !path.IsEmpty() && path[0] == '/';
	if (has && brings)
	{
		path = path.Mid(1);
	}
	else if (!has && !brings && !IsEmpty())
	{
		AppendChar('/');
	}
	return Append(path);
}

void FString::RemoveAt(int32 index, int32 count)
{
	count = count < Len() - index ? count : Len() - index;
	if (count > 0)
	{
		Data.RemoveAt(index, count);
	}
}

FString FString::FromInt(int32 number)
{
	return Printf(TEXT("%d"), number);
}

FString FString::SanitizeFloat(double number, int32 minFractionalDigits)
{
	FString text = Printf(TEXT("%.*f"), minFractionalDigits > 6 ? minFractionalDigits : 6, number);
	int32 point;
	if (text.FindChar('.', point))
	{
		const int32 shortest = minFractionalDigits > 0 ? point + 1 + minFractionalDigits : point;
		int32 length = text.Len();
		while (length > shortest && (text[length - 1] == '0' || length - 1 == point))
		{
			--length;
		}
		text.RemoveAt(length, text.Len());
	}
	return text;
}

void FString::TrimStartAndEndInline()
{
	*this = TrimStartAndEnd();
}

FString FString::RightPad(int32 length) const
{
	FString padded = *this;
	while (padded.Len() < length)
	{
		padded += ' ';
	}
	return padded;
}

FString FString::ToLower() const
{
	FString lower = *this;
	for (TCHAR& c : lower)
	{
		c = FChar::ToLower(c);
	}
	return lower;
}

FString FString::ToUpper() const
{
	FString upper = *this;
	for (TCHAR& c : upper)
	{
		c = FChar::ToUpper(c);
	}
	return upper;
}

FString FString::Replace(const TCHAR* from, const TCHAR* to, ESearchCase searchCase) const
{
	FString result = *this;
	result.ReplaceInline(from, to, searchCase);
	return result;
}

int32 FString::ReplaceInline(const TCHAR* from, const TCHAR* to, ESearchCase searchCase)
{
	const FStringView find(from), replacement(to), old(*this);
	int32 place = find.IsEmpty() ? INDEX_NONE : old.Find(find, searchCase);
	if (place == INDEX_NONE)
	{
		return 0;
	}
	FString result;
	int32 count = 0, rest = 0;
	for (; place != INDEX_NONE; place = old.Find(find, searchCase, ESearchDir::FromStart, rest), ++count)
	{
		result.Append(old.Mid(rest, place - rest));
		result.Append(replacement);
		rest = place + find.Len();
	}
	result.Append(old.Mid(rest));
	*this = MoveTemp(result);
	return count;
}

bool FString::RemoveFromStart(FStringView prefix, ESearchCase searchCase)
{
	if (prefix.IsEmpty() || !StartsWith(prefix, searchCase))
	{
		return false;
	}
	RemoveAt(0, prefix.Len());
	return true;
}

bool FString::RemoveFromEnd(FStringView suffix, ESearchCase searchCase)
{
	if (suffix.IsEmpty() || !EndsWith(suffix, searchCase))
	{
		return false;
	}
	RemoveAt(Len() - suffix.Len(), suffix.Len());
	return true;
}

FString FString::ReplaceCharWithEscapedChar() const
{
	TStringBuilder<512> escaped;
	for (const TCHAR c : *this)
	{
		switch (c)
		{
		case '\\':
		case '"':
		case '\'':
			escaped.AppendChar('\\').AppendChar(c);
			break;
		case '\n':
			escaped.Append(TEXT("\\n"));
			break;
		case '\r':
			escaped.Append(TEXT("\\r"));
			break;
		case '\t':
			escaped.Append(TEXT("\\t"));
			break;
		default:
			if (FChar::IsControl(c))
			{
				escaped.Appendf(TEXT("\\u%04x"), c);
			}
			else
			{
				escaped.AppendChar(c);
			}
		}
	}
	return FString(escaped);
}

bool FString::Split(FStringView at, FString* left, FString* right, ESearchCase searchCase, ESearchDir searchDir) const
{
	const int32 place = at.IsEmpty() ? INDEX_NONE : Find(at, searchCase, searchDir);
	if (place == INDEX_NONE)
	{
		return false;
	}
	// Copies both parts before the assignments, because `left` or `right` may be this string.
	FString before = Left(place), behind = Mid(place + at.Len());
	if (left)
	{
		*left = MoveTemp(before);
	}
	if (right)
	{
		*right = MoveTemp(behind);
	}
	return true;
}

int32 FString::ParseIntoArray(TArray<FString>& out, const TCHAR* delimiter, bool cullEmpty) const
{
	TArray<FString> pieces;
	const FStringView text = View(), mark(delimiter);
	int32 start = 0;
	for (bool more = true; more;)
	{
		const int32 end = mark.IsEmpty() ? INDEX_NONE : text.Find(mark, ESearchCase::CaseSensitive, ESearchDir::FromStart, start);
		more = end != INDEX_NONE;
		const FStringView piece = more ? text.Mid(start, end - start) : text.Mid(start);
		if (!cullEmpty || !piece.IsEmpty())
		{
			pieces.Emplace(piece);
		}
		start = end + mark.Len();
	}
	out = MoveTemp(pieces);
	return out.Num();
}

int32 FString::ParseIntoPieces(TArray<FString>& out, bool (*isDelimiter)(TCHAR)) const
{
	TArray<FString> pieces;
	const TCHAR* start = begin();
	for (const TCHAR* c = start;; ++c)
	{
		if (c == end() || isDelimiter(*c))
		{
			if (c != start)
			{
				pieces.Emplace(FStringView(start, int32(c - start)));
			}
			if (c == end())
			{
				break;
			}
			start = c + 1;
		}
	}
	out = MoveTemp(pieces);
	return out.Num();
}

int32 FString::ParseIntoArrayLines(TArray<FString>& out) const
{
	return ParseIntoPieces(out, [](TCHAR c) { return c == '\n' || c == '\r'; });
}

int32 FString::ParseIntoArrayWS(TArray<FString>& out) const
{
	return ParseIntoPieces(out, [](TCHAR c) { return FChar::IsWhitespace(c); });
}

FString LexToString(int32 value)
{
	return FString::Printf(TEXT("%d"), value);
}

FString LexToString(uint32 value)
{
	return FString::Printf(TEXT("%u"), value);
}

FString LexToString(int64 value)
{
	return FString::Printf(TEXT("%lld"), value);
}

FString LexToString(uint64 value)
{
	return FString::Printf(TEXT("%llu"), value);
}

FString LexToString(float value)
{
	return FString::Printf(TEXT("%f"), value);
}

FString LexToString(double value)
{
	return FString::Printf(TEXT("%f"), value);
}

FString LexToString(bool value)
{
	return value ? TEXT("true") : TEXT("false");
}

void LexFromString(float& out, const TCHAR* text)
{
	out = FCString::Atof(text);
}

void LexFromString(double& out, const TCHAR* text)
{
	out = FCString::Atod(text);
}

void LexFromString(bool& out, const TCHAR* text)
{
	out = FToBoolHelper::FromCStringWide(text);
}
