#include "Misc/CommandLine.h"

#include "Containers/String.h"

namespace
{
	struct FState
	{
		FString Line;
		bool bIsSet = false;
	};

	/** Created on first use, because global constructors read the command line. */
	FState& GetState()
	{
		static FState state;
		return state;
	}
}

const TCHAR* FCommandLine::Get()
{
	return *GetState().Line;
}

void FCommandLine::Set(FStringView commandLine)
{
	GetState() = {FString(commandLine), true};
}

void FCommandLine::Append(FStringView text)
{
	GetState().Line += text;
	GetState().bIsSet = true;
}

bool FCommandLine::IsInitialized()
{
	return GetState().bIsSet;
}

void FCommandLine::Reset()
{
	GetState() = {};
}

FString FCommandLine::GetForLogging()
{
	const FStringView line = GetState().Line;
	FString result;
	int32 nameStart = 0;
	bool inQuotes = false;
	bool isSecret = false;
	for (int32 i = 0; i < line.Len(); ++i)
	{
		const TCHAR c = line[i];
		inQuotes ^= c == TEXT('"');
		if (!inQuotes && (c == TEXT(' ') || c == TEXT('?')))
		{
			nameStart = i + 1;
			isSecret = false;
		}
		if (!isSecret)
		{
			result += c;
		}
		if (c == TEXT('=') && !isSecret)
		{
			const FStringView name = line.Mid(nameStart, i - nameStart);
			isSecret = name.Contains(TEXT("password")) || name.Contains(TEXT("token")) || name.Contains(TEXT("secret")) ||
					   name.EndsWith(TEXT("key"));
			if (isSecret)
			{
				result += TEXT("***");
			}
		}
	}
	return result;
}

FString FCommandLine::BuildFromArgV(int32 argc, const ANSICHAR* const* argv)
{
	FString result;
	for (int32 i = 1; i < argc; ++i)
	{
		FString argument(argv[i]);
		int32 blank;
		if (argument.FindChar(TEXT(' '), blank))
		{
			// Restores the quotes that the shell has removed: -Name=two words becomes -Name="two words". Other arguments are quoted as a
			// whole.
			FString name;
			FString value;
			argument = argument.StartsWith(TEXT("-")) && argument.Split(TEXT("="), &name, &value)
						   ? name + TEXT("=\"") + value + TEXT("\"")
						   : TEXT("\"") + argument + TEXT("\"");
		}
		if (i > 1)
		{
			result += TEXT(" ");
		}
		result += argument;
	}
	return result;
}
