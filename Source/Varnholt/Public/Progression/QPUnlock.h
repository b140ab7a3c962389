#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPUnlock.generated.h"

class AQPUnlockSubsystem;

/**
 * One reward of a schematic or a message, made inside it by content. Keeps nothing: what it gives is the unlock subsystem's, the
 * recipe manager's or the players'.
 */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUnlock : public UObject
{
	GENERATED_BODY()
public:
	/** Whether what holds it can be bought again and again. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsRepeatPurchasesAllowed() const;
	virtual bool IsRepeatPurchasesAllowed_Implementation() const { return false; }

	/** Server: the players get it now. Applies it, too. */
	virtual void Unlock(AQPUnlockSubsystem* unlockSubsystem);
	/** Server: makes the world as the reward has it. Once in each session, also after loading. */
	virtual void Apply(AQPUnlockSubsystem* unlockSubsystem);

	UFUNCTION(BlueprintImplementableEvent)
	void OnUnlock(AQPUnlockSubsystem* unlockSubsystem);
	UFUNCTION(BlueprintImplementableEvent)
	void OnApply(AQPUnlockSubsystem* unlockSubsystem);
};
