#include "HAL/PlatformProcess.h"

#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Misc/Paths.h"

#include <climits>
#include <cmath>
#include <cstdlib>

#include <pwd.h>
#include <time.h>
#include <unistd.h>

namespace
{
	/** Set by tests: takes the place of the user's own folders. */
	FString& UserFolderOverride()
	{
		static FString folder;
		return folder;
	}

	FString HomeFolder()
	{
		if (const char* home = getenv("HOME"))
		{
			return UTF8_TO_TCHAR(home);
		}
		const passwd* user = getpwuid(getuid());
		return user ? UTF8_TO_TCHAR(user->pw_dir) : TEXT("/tmp");
	}
}

void FPlatformProcess::Sleep(float seconds)
{
	timespec left;
	left.tv_sec = time_t(seconds);
	left.tv_nsec = long((seconds - std::floor(seconds)) * 1e9f);
	while (nanosleep(&left, &left) != 0)
	{
		// Interrupted by a signal: sleep on.
	}
}

FString FPlatformProcess::ExecutablePath()
{
	char path[PATH_MAX];
	const ssize_t length = readlink("/proc/self/exe", path, sizeof(path));
	return FUTF8ToTCHAR(path, length > 0 ? int32(length) : 0).Get();
}

FString FPlatformProcess::ExecutableName(bool removeExtension)
{
	const FString name = FPaths::GetCleanFilename(ExecutablePath());
	return removeExtension ? FPaths::GetBaseFilename(name) : name;
}

FString FPlatformProcess::UserName()
{
	const passwd* user = getpwuid(getuid());
	return user ? UTF8_TO_TCHAR(user->pw_name) : TEXT("");
}

FString FPlatformProcess::ComputerName()
{
	char name[256] = "";
	gethostname(name, sizeof(name) - 1);
	return UTF8_TO_TCHAR(name);
}

FString FPlatformProcess::UserSettingsDir()
{
	if (!UserFolderOverride().IsEmpty())
	{
		return UserFolderOverride() / TEXT("Settings/");
	}
	const char* folder = getenv("XDG_CONFIG_HOME");
	return (folder && *folder ? FString(UTF8_TO_TCHAR(folder)) : HomeFolder() / TEXT(".config")) / TEXT("");
}

FString FPlatformProcess::UserDir()
{
	return (UserFolderOverride().IsEmpty() ? HomeFolder() : UserFolderOverride()) / TEXT("Documents/");
}

void TestHooks::SetUserFolder(const FString& folder)
{
	UserFolderOverride() = folder;
}
