#pragma once

#include "Containers/String.h"

// Text in the columns of a terminal. The locale of the calling thread has to use UTF-8.

int32 GetTerminalWidth();
int32 GetColumns(wchar_t character);

/**
 * Returns the paragraph in lines that fit into `width` columns, with its heading in a column on the left. Each line ends with a line break.
 * A command that begins with "./run" stays on one line, so that players can copy it.
 *
 * @param color   terminal code for the color of the heading; may be empty
 */
FString LayOutParagraph(const FString& heading, const FString& text, int32 width, const TCHAR* color);
