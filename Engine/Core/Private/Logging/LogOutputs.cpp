#include "Logging/LogOutputs.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "Logging/LogLevels.h"
#include "Logging/LogMacros.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/DateTime.h"
#include "Misc/Parse.h"
#include "Misc/Paths.h"
#include "Misc/StringBuilder.h"
#include "UObject/NameTypes.h"

#include <fcntl.h>
#include <unistd.h>

namespace
{
	/** Writes each line at once, so that a crash loses none. Lives to the end: global objects log while they are destroyed. */
	class FDescriptorDevice final : public FOutputDevice
	{
	public:
		FDescriptorDevice(int descriptor, int descriptorForProblems)
			: Descriptor(descriptor), DescriptorForProblems(descriptorForProblems)
		{
		}

		void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override
		{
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
			line.Append(text).AppendChar(TEXT('\n'));

			const FTCHARToUTF8 bytes(line);
			const int descriptor = verbosity <= ELogVerbosity::Warning ? DescriptorForProblems : Descriptor;
			[[maybe_unused]] const ssize_t written = write(descriptor, bytes.Get(), bytes.Length());
		}
		bool CanBeUsedOnAnyThread() const override { return true; }

	private:
		const int Descriptor;
		const int DescriptorForProblems;
	};

	void OpenFile(const FString& name)
	{
		const FString path = FPaths::ProjectLogDir() / FPaths::GetCleanFilename(name) + TEXT(".log");
		IFileManager::Get().MakeDirectory(*FPaths::ProjectLogDir(), true);
		const int file = open(TCHAR_TO_UTF8(*path), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
		if (file < 0)
		{
			UE_LOG(LogCore, Error, TEXT("The log file %s cannot be written"), *path);
			return;
		}
		GLog->AddOutputDevice(new FDescriptorDevice(file, file));
	}
}

void UE::Logging::StartOutputs()
{
	GLog->AddOutputDevice(new FDescriptorDevice(STDOUT_FILENO, STDERR_FILENO));

	const TCHAR* commandLine = FCommandLine::Get();
	FString name = GInternalProjectName;
	if (FParse::Value(commandLine, TEXT("-log="), name) || FParse::Param(commandLine, TEXT("log")))
	{
		OpenFile(name);
	}

	TArray<FString> levels;
	GConfig->GetSection(TEXT("Core.Log"), levels, GEngineIni);
	for (const FString& level : levels)
	{
		ApplyLevels(*level.Replace(TEXT("="), TEXT(" ")));
	}
	FString asked;
	if (FParse::Value(commandLine, TEXT("-LogCmds="), asked))
	{
		ApplyLevels(*asked);
	}
}
