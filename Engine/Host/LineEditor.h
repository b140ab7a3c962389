#pragma once

#include <functional>
#include <string>

struct editline;
struct history;

/**
 * The line in which a player types, with cursor keys, history and search.
 *
 * All functions have to be called on the same thread, and its locale has to use UTF-8.
 */
class FLineEditor
{
public:
	/** Waits for the next character. Returns false at the end of the input. */
	using FReadCharacter = std::function<bool(wchar_t&)>;

	explicit FLineEditor(FReadCharacter readCharacter);
	~FLineEditor();
	FLineEditor(const FLineEditor&) = delete;

	/** Waits for a line. Returns false at the end of the input, and after Ctrl+D in an empty line. */
	bool ReadLine(std::string& outLine);

	/** Removes the line from the terminal, so that other text can be printed. Redraw then shows the line again. */
	void Erase() const;
	void Redraw() const;

private:
	static int Read(editline* editor, wchar_t* outCharacter);

	const FReadCharacter ReadCharacter;
	editline* const Editor;
	history* const History;
};
