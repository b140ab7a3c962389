#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"

namespace UE
{
	/**
	 * Lock that only one program of this user can hold at a time. It is released when the object is destroyed or the program
	 * ends, even by a crash.
	 *
	 * `name` may contain folders. The lock file is below the folder for user settings.
	 */
	class ENGINE_API FPlatformSystemWideMutex
	{
	public:
		/** @param timeout   how long to wait while another program holds the lock */
		explicit FPlatformSystemWideMutex(const FString& name, FTimespan timeout = FTimespan::Zero());
		~FPlatformSystemWideMutex() { Release(); }
		FPlatformSystemWideMutex(const FPlatformSystemWideMutex&) = delete;

		/** Returns false if another program holds the lock. */
		bool IsValid() const { return File >= 0; }
		void Release();

	private:
		const FString Path;
		int32 File = -1;
	};
}
