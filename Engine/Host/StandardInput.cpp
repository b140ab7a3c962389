#include "StandardInput.h"

#include "Containers/StringConv.h"

#include <poll.h>
#include <unistd.h>

namespace
{
	/** Maximum length of a line. Longer lines are cut, so that endless input does not use up memory. No command is that long. */
	constexpr int32 LongestLine = 4096;

	/** Returns false if the program runs in the background of a terminal, because the input is meant for another program then. */
	bool IsForUs()
	{
		const pid_t reader = tcgetpgrp(STDIN_FILENO);
		return reader < 0 || reader == getpgrp();
	}
}

bool FStandardInput::ReadLine(FString& outLine)
{
	ReadWhatIsThere();
	int32 length = Unread.Find('\n');
	const bool isWhole = length != INDEX_NONE;
	if (!isWhole)
	{
		length = Unread.Num();
		if (length < LongestLine && !(AtEnd && length > 0))
		{
			return false;
		}
	}
	outLine = FString(FUTF8ToTCHAR(Unread.GetData(), length).Get()).TrimStartAndEnd();
	Unread.RemoveAt(0, length + isWhole);
	return true;
}

bool FStandardInput::HasEnded()
{
	ReadWhatIsThere();
	return AtEnd && Unread.IsEmpty();
}

void FStandardInput::ReadWhatIsThere()
{
	pollfd input = {STDIN_FILENO, POLLIN, 0};
	while (!AtEnd && Unread.Num() < LongestLine && poll(&input, 1, 0) > 0 && IsForUs())
	{
		ANSICHAR block[1024];
		const ssize_t count = read(STDIN_FILENO, block, sizeof(block));
		if (count <= 0)
		{
			AtEnd = IsForUs();
			break;
		}
		Unread.Append(block, int32(count));
	}
}
