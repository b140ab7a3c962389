#pragma once

#include "UObject/Object.h"
#include "QPUnlock.generated.h"

class AQPUnlockSubsystem;

/** One reward of a schematic, made inside it by content. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUnlock : public UObject
{
	GENERATED_BODY()
public:
	/** Server: makes the world as the reward has it. Once in each session, also after loading. */
	virtual void Apply(AQPUnlockSubsystem* unlockSubsystem) { OnApply(unlockSubsystem); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnApply(AQPUnlockSubsystem* unlockSubsystem);
};
