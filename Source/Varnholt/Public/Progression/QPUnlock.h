#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPUnlock.generated.h"

class AQPUnlockSubsystem;

/**
 * One reward of a schematic or a message, stored in the asset of that schematic or message. This object does not store whether players own
 * the reward. Depending on the reward, the unlock subsystem, the recipe manager or the player stores it.
 */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUnlock : public UObject
{
	GENERATED_BODY()
public:
	/** Returns true if the schematic that contains this reward can be purchased repeatedly. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsRepeatPurchasesAllowed() const;
	virtual bool IsRepeatPurchasesAllowed_Implementation() const { return false; }

	/** Server only. Gives the reward to the players. Calls Apply(), too. */
	virtual void Unlock(AQPUnlockSubsystem* unlockSubsystem);
	/** Server only. Puts the reward into effect. Called when the reward is unlocked, and again whenever the world is loaded. */
	virtual void Apply(AQPUnlockSubsystem* unlockSubsystem);

	UFUNCTION(BlueprintImplementableEvent)
	void OnUnlock(AQPUnlockSubsystem* unlockSubsystem);
	UFUNCTION(BlueprintImplementableEvent)
	void OnApply(AQPUnlockSubsystem* unlockSubsystem);
};
