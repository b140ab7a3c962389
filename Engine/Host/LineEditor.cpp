#include "LineEditor.h"

#include "TextLayout.h"

#include <cstdio>
#include <histedit.h>

static constexpr char Prompt[] = "> ";

FLineEditor::FLineEditor(FReadCharacter readCharacter)
	: ReadCharacter(std::move(readCharacter)), Editor(el_init("Host", stdin, stdout, stderr)), History(history_init())
{
	constexpr int numRemembered = 500;
	HistEvent event;
	history(History, &event, H_SETSIZE, numRemembered);
	history(History, &event, H_SETUNIQUE, 1);
	el_set(Editor, EL_HIST, history, History);
	el_set(Editor, EL_CLIENTDATA, this);
	el_set(Editor, EL_GETCFN, &FLineEditor::Read);
	el_set(
		Editor, EL_PROMPT, +[](EditLine*) { return const_cast<char*>(Prompt); });
	el_set(Editor, EL_EDITOR, "emacs");
	// Assigns the keys that a shell uses for these functions. The library's own defaults are different.
	el_set(Editor, EL_BIND, "^R", "em-inc-search-prev", nullptr);
	el_set(Editor, EL_BIND, "^W", "ed-delete-prev-word", nullptr);
	el_set(Editor, EL_BIND, "\\e[1;5C", "em-next-word", nullptr);
	el_set(Editor, EL_BIND, "\\e[1;5D", "ed-prev-word", nullptr);
	// Makes the library write everything after a changed character again. If it shifts text instead, parts of long lines disappear.
	for (const char* const code : {"ic", "IC", "im"})
	{
		el_set(Editor, EL_SETTC, code, "", nullptr);
	}
	// Keeps the terminal's echo off, even between two lines. Otherwise, pasted text could appear twice.
	el_set(Editor, EL_SETTY, "-x", "-echo", "-icanon", nullptr);
	// Lets any key continue output that was stopped with Ctrl+S. Otherwise, the game would seem to ignore what the player types.
	for (const char* const mode : {"-d", "-x"})
	{
		el_set(Editor, EL_SETTY, mode, "+ixany", nullptr);
	}
}

FLineEditor::~FLineEditor()
{
	el_end(Editor);
	history_end(History);
}

int FLineEditor::Read(EditLine* editor, wchar_t* outCharacter)
{
	FLineEditor* self = nullptr;
	el_get(editor, EL_CLIENTDATA, &self);
	return self->ReadCharacter(*outCharacter) ? 1 : 0;
}

bool FLineEditor::ReadLine(std::string& outLine)
{
	int length = 0;
	const char* const line = el_gets(Editor, &length);
	if (!line || length <= 0)
	{
		Erase();
		return false;
	}
	outLine.assign(line, size_t(length));
	while (!outLine.empty() && (outLine.back() == '\n' || outLine.back() == '\r'))
	{
		outLine.pop_back();
	}
	if (!outLine.empty())
	{
		HistEvent event;
		history(History, &event, H_ENTER, outLine.c_str());
	}
	return true;
}

/** Returns the row in which the text ends. The text begins after the prompt in row 0. */
static int FindLastRow(const wchar_t* text, const wchar_t* end)
{
	const int width = GetTerminalWidth();
	int row = 0;
	int column = int(sizeof(Prompt)) - 1;
	for (; text < end; ++text)
	{
		const int columns = GetColumns(*text);
		const bool isOnNextRow = column + columns > width || *text == L'\n';
		row += isOnNextRow;
		column = isOnNextRow ? columns : column + columns;
	}
	return row + (column >= width);
}

void FLineEditor::Erase() const
{
	// Moves the cursor up to the row of the prompt. A long line takes several rows.
	const LineInfoW& line = *el_wline(Editor);
	if (const int row = FindLastRow(line.buffer, line.cursor))
	{
		printf("\x1b[%dA", row);
	}
	// Erases only one row if the line is short. Erasing everything below copies text to the scrollback of some terminals.
	const bool isShort = FindLastRow(line.buffer, line.lastchar) == 0;
	fputs(isShort ? "\r\x1b[K" : "\r\x1b[J", stdout);
}

void FLineEditor::Redraw() const
{
	// Begins at the left, wherever another program has left the cursor.
	putchar('\r');
	el_resize(Editor);
	el_set(Editor, EL_REFRESH);
}
