#include "UObject/PropertyText.h"

#include "Misc/Char.h"
#include "Misc/CString.h"
#include "Misc/Parse.h"
#include "UObject/Property.h"

bool FPropertyText::Take(TCHAR c)
{
	while (FChar::IsWhitespace(*Position))
	{
		++Position;
	}
	const bool found = *Position == c;
	Position += found;
	return found;
}

bool FPropertyText::Take(const TCHAR* word)
{
	Take(' ');
	const int32 length = FCString::Strlen(word);
	const bool found = FCString::Strnicmp(Position, word, length) == 0;
	Position += found ? length : 0;
	return found;
}

bool FPropertyText::ReadQuoted(FString& out)
{
	Take(' ');
	int32 length = 0;
	const bool found = FParse::QuotedString(Position, out, &length);
	Position += length;
	return found;
}

bool FPropertyText::Leave()
{
	if (Take(')'))
	{
		return true;
	}
	if (!bFirst)
	{
		// A missing comma is not treated as an error.
		Take(',');
	}
	bFirst = false;
	return false;
}

bool FPropertyText::ReadMember(FString& outName, int32& outIndex)
{
	Take(' ');
	const TCHAR* const start = Position;
	while (FChar::IsAlnum(*Position) || *Position == '_')
	{
		++Position;
	}
	outName = FString(FStringView(start, int32(Position - start)));
	outIndex = 0;
	const TCHAR closing = Take('[') ? ']' : Take('(') ? ')' : 0;
	if (closing)
	{
		outIndex = FCString::Atoi(Position);
		while (FChar::IsDigit(*Position))
		{
			++Position;
		}
		if (!Take(closing))
		{
			return false;
		}
	}
	return !outName.IsEmpty() && outIndex >= 0 && Take('=');
}

bool FPropertyText::ReadValue(const FProperty& property, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors)
{
	Take(' ');
	if (!*Position)
	{
		// The text ends before the closing bracket. Without this check, callers would read empty values forever.
		return false;
	}
	const TCHAR* const end = property.ImportTextItem(Position, value, owner, portFlags | PPF_Delimited, errors);
	Position = end ? end : Position;
	return end != nullptr;
}

bool FPropertyText::SkipValue()
{
	int32 depth = 0;
	while (*Position && (depth > 0 || (*Position != ',' && *Position != ')')))
	{
		if (*Position == '"')
		{
			FString text;
			if (!ReadQuoted(text))
			{
				return false;
			}
			continue;
		}
		depth += *Position == '(';
		depth -= *Position == ')';
		++Position;
	}
	return true;
}

const TCHAR* FPropertyText::ReadWord(const TCHAR* text, FString& out, uint32 portFlags)
{
	while (FChar::IsWhitespace(*text))
	{
		++text;
	}
	if (*text == '"')
	{
		int32 length = 0;
		return FParse::QuotedString(text, out, &length) ? text + length : nullptr;
	}
	const TCHAR* end = text;
	while (*end && !((portFlags & PPF_Delimited) && (*end == ',' || *end == ')')))
	{
		++end;
	}
	out = FString(FStringView(text, int32(end - text)).TrimEnd());
	return end;
}

void FPropertyText::WriteWord(FString& out, const FString& word, uint32 portFlags)
{
	// Outside a list, a value is only written in quotes if some of its characters would be lost otherwise.
	const auto isSpecial = [](TCHAR c) { return c == '"' || FChar::IsWhitespace(c); };
	int32 lineBreak;
	const bool quoted =
		(portFlags & PPF_Delimited) ||
		(!word.IsEmpty() && (isSpecial(word[0]) || isSpecial(word[word.Len() - 1]) || word.FindChar('\n', lineBreak)));
	if (quoted)
	{
		out.AppendChar('"');
		out += word.ReplaceCharWithEscapedChar();
		out.AppendChar('"');
	}
	else
	{
		out += word;
	}
}
