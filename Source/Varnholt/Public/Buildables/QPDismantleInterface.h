#pragma once

#include "Internationalization/Text.h"
#include "Inventory/QPInventoryTypes.h"
#include "UObject/Interface.h"
#include "QPDismantleInterface.generated.h"

class AActor;
class AQPCharacterPlayer;
class UQPConstructDisqualifier;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPDismantleInterface : public UInterface
{
	GENERATED_BODY()
};

/** Anything that players can dismantle */
class VARNHOLT_API IQPDismantleInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool CanDismantle() const;
	virtual bool CanDismantle_Implementation() const { return false; }
	/** Appends the refund: always the contents of the actor, and its cost unless noBuildCostEnabled is true. */
	UFUNCTION(BlueprintNativeEvent)
	void GetDismantleRefund(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const;
	virtual void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const {}
	/** Returns where to drop the refund, and the radius around that location. */
	UFUNCTION(BlueprintNativeEvent)
	FVector GetRefundSpawnLocationAndArea(const FVector& aimHitLocation, float& out_radius) const;
	virtual FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const
	{
		return FVector::ZeroVector;
	}
	/** Called on the server. */
	UFUNCTION(BlueprintNativeEvent)
	void Dismantle();
	virtual void Dismantle_Implementation() {}
	/** True once the actor was dismantled. It remains until its effect has ended. Callers usually need IsStillThere instead. */
	virtual bool GetIsDismantled() const { return false; }
	/** Returns true if the actor is valid and not dismantled. A dismantled actor remains valid for about two more seconds. */
	static bool IsStillThere(const AActor* actor);

	/** Appends the actors that are dismantled together with this one. */
	UFUNCTION(BlueprintNativeEvent)
	void GetChildDismantleActors(TArray<AActor*>& out_childDismantleActors) const;
	virtual void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const {}
	/** Appends the actors that have to be dismantled before this one. */
	UFUNCTION(BlueprintNativeEvent)
	void GetDismantleDependencies(TArray<AActor*>& out_dismantleDependencies) const;
	virtual void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const {}
	/**
	 * Appends the reasons why the actor cannot be dismantled together with the actors in allSelectedActors. Called only if
	 * SupportsDismantleDisqualifiers returns true.
	 */
	UFUNCTION(BlueprintNativeEvent)
	void GetDismantleDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const;
	virtual void GetDismantleDisqualifiers_Implementation(
		TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
	{
	}
	UFUNCTION(BlueprintNativeEvent)
	bool SupportsDismantleDisqualifiers() const;
	virtual bool SupportsDismantleDisqualifiers_Implementation() const { return false; }
	/** Returns true if the build gun cannot select the actor for dismantling. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldBlockDismantleSample() const;
	virtual bool ShouldBlockDismantleSample_Implementation() const { return false; }

	UFUNCTION(BlueprintNativeEvent)
	FText GetDismantleDisplayName(AQPCharacterPlayer* byCharacter) const;
	virtual FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const { return FText::GetEmpty(); }

	/** Both are called on the old building: PreUpgrade before it is replaced, Upgrade after the new one was built. */
	UFUNCTION(BlueprintNativeEvent)
	void PreUpgrade();
	virtual void PreUpgrade_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void Upgrade(AActor* newActor);
	virtual void Upgrade_Implementation(AActor* newActor) {}

	UFUNCTION(BlueprintNativeEvent)
	void StartIsLookedAtForDismantle(AQPCharacterPlayer* byCharacter);
	virtual void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) {}
	UFUNCTION(BlueprintNativeEvent)
	void StopIsLookedAtForDismantle(AQPCharacterPlayer* byCharacter);
	virtual void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) {}
};
