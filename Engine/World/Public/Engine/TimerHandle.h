#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "TimerHandle.generated.h"

/**
 * Names one timer of one manager, for the whole life of the process: a stale handle never meets another timer.
 *
 * It stays valid after its timer has run, until somebody clears or invalidates it; code uses that as its own mark of "asked for".
 */
USTRUCT()
struct FTimerHandle
{
	GENERATED_BODY()

	bool IsValid() const { return Handle != 0; }
	void Invalidate() { Handle = 0; }
	bool operator==(const FTimerHandle&) const = default;
	friend uint32 GetTypeHash(const FTimerHandle& timer) { return uint32(timer.Handle ^ (timer.Handle >> 32)); }

private:
	friend class FTimerManager;
	/** Running number of the timer above, its slot in the manager below. */
	UPROPERTY(Transient)
	uint64 Handle = 0;
};
