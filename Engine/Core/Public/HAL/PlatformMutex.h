#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"

namespace UE
{
	/**
	 * Lock that only one program of this user can hold at a time. The lock is released when the object is destroyed, or when the program
	 * ends or crashes.
	 *
	 * `name` may contain folders. The lock file is created below the folder for user settings.
	 */
	class ENGINE_API FPlatformSystemWideMutex
	{
	public:
		/** Waits for at most `timeout` while another program holds the lock. */
		explicit FPlatformSystemWideMutex(const FString& name, FTimespan timeout = FTimespan::Zero());
		~FPlatformSystemWideMutex() { Release(); }
		FPlatformSystemWideMutex(const FPlatformSystemWideMutex&) = delete;

		/** Returns true if this object holds the lock. */
		bool IsValid() const { return File >= 0; }
		void Release();

	private:
		const FString Path;
		int32 File = -1;
	};
}
