#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "TimerHandle.generated.h"

/**
 * Refers to a timer of a timer manager. Handles are unique within the process, so an old handle never refers to another timer.
 *
 * A handle stays valid after its timer has ended, until it is cleared or invalidated. Code uses that to remember that a timer was set.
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
	/** The upper bits hold the timer's serial number, the lower bits its slot in the manager. */
	UPROPERTY(Transient)
	uint64 Handle = 0;
};
