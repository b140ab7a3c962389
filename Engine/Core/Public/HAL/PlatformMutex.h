#pragma once

#include "Containers/String.h"
#include "Misc/DateTime.h"

namespace UE
{
	/**
	 * Held by one program of this user at a time, as long as the object lives or until the program ends, however it ends.
	 *
	 * The name may hold folders: there its file lies, below the folder for settings.
	 */
	class ENGINE_API FPlatformSystemWideMutex
	{
	public:
		/** @param timeout   waits that long for whoever has it */
		explicit FPlatformSystemWideMutex(const FString& name, FTimespan timeout = FTimespan::Zero());
		~FPlatformSystemWideMutex() { Release(); }
		FPlatformSystemWideMutex(const FPlatformSystemWideMutex&) = delete;

		/** False when somebody else has it. */
		bool IsValid() const { return File >= 0; }
		void Release();

	private:
		const FString Path;
		int32 File = -1;
	};
}
