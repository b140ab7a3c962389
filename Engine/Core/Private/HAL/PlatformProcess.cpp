#include "HAL/PlatformProcess.h"

#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Misc/App.h"
#include "Misc/Paths.h"

#include <climits>
#include <cmath>
#include <cstdlib>

#include <pwd.h>
#include <time.h>
#include <unistd.h>

namespace
{
	/** Folder that replaces the user's folders in tests. Empty if there is none. */
	FString& UserFolderOverride()
	{
		static FString folder;
		return folder;
	}

	struct FUser
	{
		FString Name;
		FString Home = TEXT("/tmp");
	};

	/** Returns the current user. The data is read only once, because getpwuid returns memory that all threads share. */
	const FUser& GetUser()
	{
		static const FUser user = []
		{
			FUser found;
			if (const passwd* entry = getpwuid(getuid()))
			{
				found.Name = UTF8_TO_TCHAR(entry->pw_name);
				found.Home = UTF8_TO_TCHAR(entry->pw_dir);
			}
			if (const char* home = getenv("HOME"))
			{
				found.Home = UTF8_TO_TCHAR(home);
			}
			return found;
		}();
		return user;
	}
}

void FPlatformProcess::Sleep(float seconds)
{
	timespec left;
	left.tv_sec = time_t(seconds);
	left.tv_nsec = long((seconds - std::floor(seconds)) * 1e9f);
	while (nanosleep(&left, &left) != 0)
	{
		// Interrupted by a signal. Sleeps for the remaining time.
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
	return GetUser().Name;
}

FString FPlatformProcess::ComputerName()
{
	if (!FProcessFacts::Get().ComputerName.IsEmpty())
	{
		return FProcessFacts::Get().ComputerName;
	}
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
	return (folder && *folder ? FString(UTF8_TO_TCHAR(folder)) : GetUser().Home / TEXT(".config")) / TEXT("");
}

FString FPlatformProcess::UserDir()
{
	return (UserFolderOverride().IsEmpty() ? GetUser().Home : UserFolderOverride()) / TEXT("Documents/");
}

FString TestHooks::SetUserFolder(const FString& folder)
{
	return Exchange(UserFolderOverride(), folder);
}
