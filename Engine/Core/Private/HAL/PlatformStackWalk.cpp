#include "HAL/PlatformStackWalk.h"

#include "Math/MathUtility.h"

#include <backtrace.h>

namespace
{
	struct FWalk
	{
		TArray<FProgramCounterSymbolInfo> Found;
		int32 MaxDepth;
	};

	int AddFrame(void* data, uintptr_t, const char* file, int line, const char*)
	{
		FWalk& walk = *static_cast<FWalk*>(data);
		if (file)
		{
			walk.Found.Add({file, line});
		}
		return walk.Found.Num() >= walk.MaxDepth;
	}

	/** Called by backtrace_full when it cannot read a call on the stack. Such calls are missing in the result. */
	void IgnoreError(void*, const char*, int) {}
}

TArray<FProgramCounterSymbolInfo> FPlatformStackWalk::GetStack(int32 ignoreCount, int32 maxDepth)
{
	static backtrace_state* const state = backtrace_create_state(nullptr, true, &IgnoreError, nullptr);
	// Number of functions that are always left out: GetStack and its caller. `ignoreCount` leaves out further ones.
	constexpr int32 numOwn = 2;
	FWalk walk{.MaxDepth = numOwn + ignoreCount + maxDepth};
	backtrace_full(state, 0, &AddFrame, &IgnoreError, &walk);
	walk.Found.RemoveAt(0, FMath::Min(numOwn + ignoreCount, walk.Found.Num()));
	return MoveTemp(walk.Found);
}
