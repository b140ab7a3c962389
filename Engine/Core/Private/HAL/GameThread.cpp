#include "HAL/GameThread.h"

#include "HAL/PlatformTLS.h"
#include "Misc/CoreGlobals.h"

#include <sys/syscall.h>
#include <unistd.h>

namespace
{
	enum class ERole : uint8
	{
		Unknown,
		GameThread,
		Other,
	};

	// Global constructors ask before anything could have been set up, so each thread finds out by itself.
	thread_local constinit ERole Role = ERole::Unknown;
	thread_local constinit uint32 ThreadId = 0;
}

uint32 FPlatformTLS::GetCurrentThreadId()
{
	if (ThreadId == 0)
	{
		ThreadId = uint32(syscall(SYS_gettid));
	}
	return ThreadId;
}

bool IsInGameThread()
{
	if (UNLIKELY(Role == ERole::Unknown))
	{
		// The game runs on the thread that the process began with.
		Role = FPlatformTLS::GetCurrentThreadId() == uint32(getpid()) ? ERole::GameThread : ERole::Other;
	}
	return Role == ERole::GameThread;
}

FParallelBodyScope::FParallelBodyScope() : WasInGameThread(IsInGameThread())
{
	Role = ERole::Other;
}

FParallelBodyScope::~FParallelBodyScope()
{
	if (WasInGameThread)
	{
		Role = ERole::GameThread;
	}
}
