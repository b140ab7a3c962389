#include "HAL/PlatformMutex.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "Misc/Paths.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

/** Returns false if another program holds the lock. Returns true if the disk does not support locks. */
static bool Lock(int file)
{
	return flock(file, LOCK_EX | LOCK_NB) == 0 || (errno != EWOULDBLOCK && errno != EINTR);
}

/** Opens and locks a file. Returns -1 if another program holds the lock, or has deleted the file, which makes the lock useless. */
static int OpenLocked(const char* path)
{
	const int file = open(path, O_CREAT | O_RDWR | O_CLOEXEC, 0600);
	struct stat own;
	struct stat there;
	const bool isLocked =
		file >= 0 && Lock(file) && fstat(file, &own) == 0 && stat(path, &there) == 0 && own.st_ino == there.st_ino;
	if (file >= 0 && !isLocked)
	{
		close(file);
	}
	return isLocked ? file : -1;
}

UE::FPlatformSystemWideMutex::FPlatformSystemWideMutex(const FString& name, FTimespan timeout)
	: Path(FPlatformProcess::UserSettingsDir() / name)
{
	IFileManager::Get().MakeDirectory(*FPaths::GetPath(Path), true);
	const double end = FPlatformTime::Seconds() + timeout.GetTotalSeconds();
	while ((File = OpenLocked(TCHAR_TO_UTF8(*Path))) < 0 && FPlatformTime::Seconds() < end)
	{
		FPlatformProcess::Sleep(0.01f);
	}
}

void UE::FPlatformSystemWideMutex::Release()
{
	if (File >= 0)
	{
		unlink(TCHAR_TO_UTF8(*Path));
		close(File);
		File = -1;
	}
}
