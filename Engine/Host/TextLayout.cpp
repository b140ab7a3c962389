#include "TextLayout.h"

#include "Math/MathUtility.h"

#include <cwchar>
#include <sys/ioctl.h>
#include <unistd.h>

int32 GetTerminalWidth()
{
	constexpr int32 Usual = 80;
	winsize size = {};
	return ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0 ? size.ws_col : Usual;
}

int32 GetColumns(wchar_t character)
{
	return FMath::Max(wcwidth(character), 0);
}

/** For a character of two TCHARs, such as an emoji, the first TCHAR counts 2 columns and the second 0. */
static int32 GetColumns(TCHAR character)
{
	const bool isFirstOfPair = character >= 0xd800 && character < 0xdc00;
	return isFirstOfPair ? 2 : GetColumns(wchar_t(character));
}

static int32 CountColumns(const FString& text)
{
	int32 columns = 0;
	for (const TCHAR character : text)
	{
		columns += GetColumns(character);
	}
	return columns;
}

/** Returns the end of the line: after a semicolon if possible, otherwise at a space or within a long word. */
static int32 FindLineEnd(const FString& text, int32 start, int32 width)
{
	int32 end = start, space = INDEX_NONE, item = INDEX_NONE;
	for (int32 columns = 0; end < text.Len(); ++end)
	{
		columns += GetColumns(text[end]);
		if (text[end] == ' ')
		{
			space = end;
			item = end > start && text[end - 1] == ';' ? end : item;
		}
		if (columns > width)
		{
			return item > start + width / 3 ? item : space > start ? space : FMath::Max(end, start + 1);
		}
	}
	return end;
}

FString LayOutParagraph(const FString& heading, const FString& text, int32 width, const TCHAR* color)
{
	if (heading.IsEmpty() && text.StartsWith(TEXT("./run ")))
	{
		return text + TEXT("\n");
	}
	constexpr int32 HeadingWidth = 9;
	constexpr int32 LeastWidth = 30;
	const FString indent = FString().RightPad(width < LeastWidth ? 0 : HeadingWidth);
	const int32 headingColumns = heading.IsEmpty() ? 0 : CountColumns(heading) + 1;
	FString lines = *color && !heading.IsEmpty() ? color + heading + TEXT("\x1b[0m") : heading;
	lines += FString().RightPad(FMath::Max(indent.Len() - headingColumns, 0) + (headingColumns > 0 ? 1 : 0));
	int32 column = FMath::Max(indent.Len(), headingColumns);
	int32 start = 0;
	do
	{
		const int32 end = FindLineEnd(text, start, FMath::Max(width - column, 1));
		lines += (start > 0 ? indent : FString()) + text.Mid(start, end - start) + TEXT("\n");
		column = indent.Len();
		start = end;
		while (start < text.Len() && text[start] == ' ')
		{
			++start;
		}
	} while (start < text.Len());
	return lines;
}
