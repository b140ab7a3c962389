#include "LogFile.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "Misc/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace
{
	FString AddToName(const FString& path, const TCHAR* mark, int32 number)
	{
		return FPaths::GetBaseFilename(path, false) + mark + FString::FromInt(number) + FPaths::GetExtension(path, true);
	}

	int Open(const FString& path)
	{
		return open(TCHAR_TO_UTF8(*path), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
	}

	bool IsTaken(int file)
	{
		return file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
	}

	/** Renames Name.log to Name.1.log, Name.1.log to Name.2.log, and so on. */
	void KeepOld(const FString& path)
	{
		constexpr int32 numKept = 5;
		for (int32 age = numKept; age > 0; --age)
		{
			const FString younger = age > 1 ? AddToName(path, TEXT("."), age - 1) : path;
			if (FPaths::FileExists(younger))
			{
				IFileManager::Get().Move(*AddToName(path, TEXT("."), age), *younger);
			}
		}
	}
}

int OpenLogFile(const FString& name, FString& outPath)
{
	const FString wanted =
		name.Contains(TEXT("/")) ? name : FPaths::ProjectLogDir() / FPaths::GetBaseFilename(name) + TEXT(".log");
	IFileManager::Get().MakeDirectory(*FPaths::GetPath(wanted), true);
	outPath = wanted;
	int file = Open(outPath);
	for (int32 number = 2; IsTaken(file); ++number)
	{
		close(file);
		outPath = AddToName(wanted, TEXT("_"), number);
		file = Open(outPath);
	}
	if (file >= 0 && lseek(file, 0, SEEK_END) > 0)
	{
		KeepOld(outPath);
		close(file);
		file = Open(outPath);
		IsTaken(file);
	}
	return file;
}
