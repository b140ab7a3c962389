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

	// Set on first use, because constructors of global objects already need the role.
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
		// On Linux, the id of the main thread equals the id of the process.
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
