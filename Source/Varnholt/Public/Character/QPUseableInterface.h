#pragma once

#include "CoreMinimal.h"
#include "Player/QPUseState.h"
#include "UObject/Interface.h"
#include "QPUseableInterface.generated.h"

class AQPCharacterPlayer;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPUseableInterface : public UInterface
{
	GENERATED_BODY()
};

/** Something that players can look at and use. */
class VARNHOLT_API IQPUseableInterface
{
	GENERATED_BODY()
public:
	/** Server: the player has closed what RegisterInteractingPlayer was called for. */
	UFUNCTION(BlueprintNativeEvent)
	void UnregisterInteractingPlayer(AQPCharacterPlayer* player);
	virtual void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) {}
	/** Server: the player has it open and wants to see what changes. */
	UFUNCTION(BlueprintNativeEvent)
	void RegisterInteractingPlayer(AQPCharacterPlayer* player);
	virtual void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) {}

	/** What the player reads while looking at it. */
	UFUNCTION(BlueprintNativeEvent)
	FText GetLookAtDecription(AQPCharacterPlayer* byCharacter, const FUseState& state) const;
	virtual FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
	{
		return FText();
	}
	UFUNCTION(BlueprintNativeEvent)
	void StopIsLookedAt(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}
	UFUNCTION(BlueprintNativeEvent)
	void StartIsLookedAt(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}

	UFUNCTION(BlueprintNativeEvent)
	bool IsUseable() const;
	virtual bool IsUseable_Implementation() const { return false; }
	/** The player let go of the key. */
	UFUNCTION(BlueprintNativeEvent)
	void OnUseStop(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}
	/** Only in states that allow it. */
	UFUNCTION(BlueprintNativeEvent)
	void OnUse(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}
	/** Says how things stand between the player and this: it can be used, unless its class knows better. */
	UFUNCTION(BlueprintNativeEvent)
	void UpdateUseState(
		AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState);
	virtual void UpdateUseState_Implementation(
		AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
	{
		out_useState.SetUseState(UQPUseState_Valid::StaticClass());
	}
};
