#pragma once

#include "Common/QPUseState.h"
#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPUseableInterface.generated.h"

class AQPCharacterPlayer;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPUseableInterface : public UInterface
{
	GENERATED_BODY()
};

/** Interface of actors that players can look at and use. */
class VARNHOLT_API IQPUseableInterface
{
	GENERATED_BODY()
public:
	/** Server: called when the player has closed the actor's window. */
	UFUNCTION(BlueprintNativeEvent)
	void UnregisterInteractingPlayer(AQPCharacterPlayer* player);
	virtual void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) {}
	/** Server: called when the player has opened the actor's window. Overrides can start to replicate the data that the window shows. */
	UFUNCTION(BlueprintNativeEvent)
	void RegisterInteractingPlayer(AQPCharacterPlayer* player);
	virtual void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) {}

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
	/** Called when the player releases the use key. */
	UFUNCTION(BlueprintNativeEvent)
	void OnUseStop(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}
	/** Called when the player presses the use key on the actor. Not called if the current use state forbids it. */
	UFUNCTION(BlueprintNativeEvent)
	void OnUse(AQPCharacterPlayer* byCharacter, const FUseState& state);
	virtual void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) {}
	/** Sets the state that decides whether the player can use the actor. By default, the player can use it. */
	UFUNCTION(BlueprintNativeEvent)
	void UpdateUseState(
		AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState);
	virtual void UpdateUseState_Implementation(
		AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
	{
		out_useState.SetUseState(UQPUseState_Valid::StaticClass());
	}
};
