#include "Misc/Parse.h"

#include "Misc/Char.h"
#include "Misc/StringBuilder.h"

namespace
{
	bool IsEndOfWord(TCHAR c)
	{
		return c == 0 || FChar::IsWhitespace(c);
	}

	/** Returns the first occurrence of `find` that is at the beginning of a word and not inside quotes. Null if there is none. */
	const TCHAR* FindWord(const TCHAR* line, const TCHAR* find)
	{
		const int32 length = FCString::Strlen(find);
		bool insideWord = false;
		for (const TCHAR* c = line; *c; ++c)
		{
			if (*c == '"')
			{
				const TCHAR* const closing = FCString::Strchr(c + 1, '"');
				c = closing ? closing : c;
			}
			else if (!insideWord && FCString::Strnicmp(c, find, length) == 0)
			{
				return c;
			}
			insideWord = FChar::IsAlnum(*c) || *c == '_';
		}
		return nullptr;
	}

	/** Reads the characters after the backslash of an escape sequence. Returns the character that the sequence represents. */
	TCHAR ReadEscape(const TCHAR*& text)
	{
		const TCHAR c = *text++;
		switch (c)
		{
		case 'n':
			return '\n';
		case 'r':
			return '\r';
		case 't':
			return '\t';
		case 'u':
		{
			TCHAR character = 0;
			for (int32 digit = 0; digit < 4 && FChar::IsHexDigit(*text); ++digit)
			{
				character = TCHAR(character << 4 | FChar::HexDigitToInt(*text++));
			}
			return character;
		}
		default:
			return c;
		}
	}
}

bool FParse::Param(const TCHAR* line, const TCHAR* name)
{
	const FString option = FString(TEXT("-")) + name;
	for (const TCHAR* found = line; (found = FindWord(found, *option)); found += option.Len())
	{
		if ((found == line || FChar::IsWhitespace(found[-1])) && IsEndOfWord(found[option.Len()]))
		{
			return true;
		}
	}
	return false;
}

bool FParse::Value(const TCHAR* line, const TCHAR* key, FString& out, bool stopOnSeparator)
{
	const TCHAR* const found = FindWord(line, key);
	if (!found)
	{
		return false;
	}
	const TCHAR* const start = found + FCString::Strlen(key);
	if (*start == '"')
	{
		if (const TCHAR* const closing = FCString::Strchr(start + 1, '"'))
		{
			out = FString(FStringView(start + 1, int32(closing - start - 1)));
			return true;
		}
	}
	const TCHAR* end = start;
	while (!IsEndOfWord(*end) && !(stopOnSeparator && (*end == ',' || *end == ')')))
	{
		++end;
	}
	out = FString(FStringView(start, int32(end - start)));
	return true;
}

bool FParse::Value(const TCHAR* line, const TCHAR* key, FName& out)
{
	FString text;
	const bool found = Value(line, key, text);
	out = found ? FName(text) : out;
	return found;
}

bool FParse::StartsWithNumber(const TCHAR* text)
{
	text += *text == '-' || *text == '+';
	text += *text == '.';
	return FChar::IsDigit(*text);
}

bool FParse::Bool(const TCHAR* line, const TCHAR* key, bool& out)
{
	FString text;
	const bool found = Value(line, key, text);
	out = found ? FToBoolHelper::FromCStringWide(*text) : out;
	return found;
}

bool FParse::Command(const TCHAR** text, const TCHAR* match)
{
	const TCHAR* word = *text;
	while (FChar::IsWhitespace(*word))
	{
		++word;
	}
	const int32 length = FCString::Strlen(match);
	if (FCString::Strnicmp(word, match, length) != 0 || !IsEndOfWord(word[length]))
	{
		return false;
	}
	word += length;
	while (FChar::IsWhitespace(*word))
	{
		++word;
	}
	*text = word;
	return true;
}

bool FParse::Token(const TCHAR*& text, FString& out, bool useEscape)
{
	while (FChar::IsWhitespace(*text))
	{
		++text;
	}
	if (!*text)
	{
		return false;
	}
	if (int32 length = 0; useEscape && QuotedString(text, out, &length))
	{
		text += length;
		return true;
	}
	// Quotes may also begin inside a word, as in Name="Two Words".
	const TCHAR* const start = text;
	for (bool quoted = false; *text && (quoted || !FChar::IsWhitespace(*text)); ++text)
	{
		quoted ^= *text == '"';
	}
	FStringView word(start, int32(text - start));
	if (word[0] == '"')
	{
		word = word.Mid(1);
		word = word.EndsWith(TEXT("\"")) ? word.LeftChop(1) : word;
	}
	out = FString(word);
	return true;
}

FString FParse::Token(const TCHAR*& text, bool useEscape)
{
	FString word;
	Token(text, word, useEscape);
	return word;
}

bool FParse::QuotedString(const TCHAR* text, FString& out, int32* charsRead)
{
	const TCHAR* c = text;
	if (*c++ != '"')
	{
		return false;
	}
	TStringBuilder<256> content;
	while (*c != '"')
	{
		const bool escaped = *c == '\\';
		c += escaped;
		if (!*c)
		{
			return false;
		}
		content.AppendChar(escaped ? ReadEscape(c) : *c++);
	}
	out = FString(content);
	if (charsRead)
	{
		*charsRead = int32(c + 1 - text);
	}
	return true;
}
