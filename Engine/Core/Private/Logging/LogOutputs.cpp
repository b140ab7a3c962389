#include "Logging/LogOutputs.h"

#include "Containers/StringConv.h"
#include "LogFile.h"
#include "Logging/LogLevels.h"
#include "Logging/LogMacros.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/DateTime.h"
#include "Misc/Parse.h"
#include "Misc/StringBuilder.h"
#include "UObject/NameTypes.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
	void AppendOnOneLine(FStringBuilderBase& line, const TCHAR* text)
	{
		for (const TCHAR* c = text; *c; ++c)
		{
			if (!UE::Logging::IsControl(*c))
			{
				line.AppendChar(*c);
			}
			else if (*c == '\n')
			{
				line.Append(TEXT("\\n"));
			}
			else
			{
				line.Appendf(TEXT("\\u%04x"), uint32(*c));
			}
		}
	}

	/**
	 * Writes each log line immediately, so that a crash loses no lines. Never destroyed, because global destructors still write to the log.
	 */
	class FDescriptorDevice final : public FOutputDevice
	{
	public:
		/**
		 * @param descriptorForProblems   file for warnings and errors
		 * @param leastImportant   lines with a less important level are left out, unless a user has requested them
		 * @param player   output device to which write errors are reported. If null, they go to standard error
		 */
		FDescriptorDevice(
			int descriptor, int descriptorForProblems, ELogVerbosity::Type leastImportant, FOutputDevice* player = nullptr)
			: Descriptor(descriptor), DescriptorForProblems(descriptorForProblems), LeastImportant(leastImportant), Player(player)
		{
		}

		void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override
		{
			if (verbosity > LeastImportant && !UE::Logging::IsRequested(category, verbosity))
			{
				return;
			}
			const FDateTime now = FDateTime::Now();
			TStringBuilder<512> line;
			line.Appendf(TEXT("[%s:%03d][%llu]"), *now.ToString(), now.GetMillisecond(), GFrameCounter.Load());
			if (!category.IsNone())
			{
				category.AppendString(line);
				line.Append(TEXT(": "));
			}
			if (verbosity != ELogVerbosity::Log)
			{
				line.Append(ToString(verbosity)).Append(TEXT(": "));
			}
			AppendOnOneLine(line, text);
			line.AppendChar(TEXT('\n'));
			Write(verbosity <= ELogVerbosity::Warning ? DescriptorForProblems : Descriptor, line);
		}
		bool CanBeUsedOnAnyThread() const override { return true; }

	private:
		/** Returns true if a player's log takes too much space. A malicious server could otherwise fill the disk. */
		bool IsFull(int descriptor) const
		{
			constexpr off_t mostBytes = 1 << 30;
			struct stat file;
			return Player && fstat(descriptor, &file) == 0 && file.st_size >= mostBytes;
		}

		void Write(int descriptor, FStringView line)
		{
			if (IsFull(descriptor))
			{
				if (!Exchange(IsLosingLines, true))
				{
					ReportLoss("it has reached 1 GB");
				}
				return;
			}
			if (IsLosingLines)
			{
				// The last line may have been written only partly. The line break separates it from the next line.
				(void)!write(descriptor, "\n", 1);
			}
			const FTCHARToUTF8 bytes(line);
			const ssize_t written = write(descriptor, bytes.Get(), size_t(bytes.Length()));
			const bool isLost = written < bytes.Length();
			if (isLost && !IsLosingLines && descriptor != STDOUT_FILENO && descriptor != STDERR_FILENO)
			{
				ReportLoss(strerror(written < 0 ? errno : ENOSPC));
			}
			IsLosingLines = isLost;
		}

		void ReportLoss(const char* reason) const
		{
			if (Player)
			{
				Player->Logf(ELogVerbosity::Warning, TEXT("The log file loses lines: %S"), reason);
			}
			else
			{
				dprintf(STDERR_FILENO, "The log file loses lines: %s\n", reason);
			}
		}

		const int Descriptor;
		const int DescriptorForProblems;
		const ELogVerbosity::Type LeastImportant;
		FOutputDevice* const Player;
		bool IsLosingLines = false;
	};

	void AddFile(const FString& name, FOutputDevice* player)
	{
		FString path;
		const int file = OpenLogFile(name, path);
		if (file < 0)
		{
			UE_LOG(LogCore, Error, TEXT("Cannot write the log file %s: %S"), *path, strerror(errno));
			return;
		}
		UE_LOG(LogCore, Display, TEXT("%s %s"), player ? TEXT("The complete log is in") : TEXT("This log is also written to"),
			*path);
		GLog->AddOutputDevice(new FDescriptorDevice(file, file, ELogVerbosity::All, player));
	}
}

bool UE::Logging::IsControl(TCHAR c)
{
	return (c < 32 && c != '\t') || (c >= 0x7f && c < 0xa0) || (c >= 0x2028 && c <= 0x202e) || (c >= 0x2066 && c <= 0x2069);
}

bool UE::Logging::IsFileRequested()
{
	FString name;
	return FParse::Value(FCommandLine::Get(), TEXT("-log="), name) || FParse::Param(FCommandLine::Get(), TEXT("log"));
}

void UE::Logging::StartOutputs(FOutputDevice* player)
{
	const TCHAR* commandLine = FCommandLine::Get();
	FString asked;
	FParse::Value(commandLine, TEXT("-LogCmds="), asked);
	const bool isBrief = isatty(STDOUT_FILENO) && !IsFileRequested() && asked.IsEmpty();
	GLog->AddOutputDevice(
		player ? player
			   : new FDescriptorDevice(STDOUT_FILENO, STDERR_FILENO, isBrief ? ELogVerbosity::Display : ELogVerbosity::All));

	FString name = GInternalProjectName;
	FParse::Value(commandLine, TEXT("-log="), name);
	if (IsFileRequested() || player)
	{
		AddFile(name, player);
	}

	TArray<FString> levels;
	GConfig->GetSection(TEXT("Core.Log"), levels, GEngineIni);
	for (const FString& level : levels)
	{
		ApplyLevels(*level.Replace(TEXT("="), TEXT(" ")));
	}
	ApplyLevels(*asked);
}
