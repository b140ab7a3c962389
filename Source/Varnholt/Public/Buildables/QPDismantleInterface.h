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

/** Whatever players can take down again. */
class VARNHOLT_API IQPDismantleInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool CanDismantle() const;
	virtual bool CanDismantle_Implementation() const { return false; }
	/** What the player gets back: the contents in any case, the cost unless building is free. */
	UFUNCTION(BlueprintNativeEvent)
	void GetDismantleRefund(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const;
	virtual void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const {}
	/** Where to drop it, and how far around. */
	UFUNCTION(BlueprintNativeEvent)
	FVector GetRefundSpawnLocationAndArea(const FVector& aimHitLocation, float& out_radius) const;
	virtual FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const
	{
		return FVector::ZeroVector;
	}
	/** Server. */
	UFUNCTION(BlueprintNativeEvent)
	void Dismantle();
	virtual void Dismantle_Implementation() {}
	/** It was taken down, and stays only until everybody has heard of it and seen it go. Whoever asks others wants IsStillThere. */
	virtual bool GetIsDismantled() const { return false; }
	/** Whether an actor can be counted on: not from the moment on at which it is taken down, though it lasts two more seconds. */
	static bool IsStillThere(const AActor* actor);

	/** What goes with it. */
	UFUNCTION(BlueprintNativeEvent)
	void GetChildDismantleActors(TArray<AActor*>& out_childDismantleActors) const;
	virtual void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const {}
	/** What has to go first. */
	UFUNCTION(BlueprintNativeEvent)
	void GetDismantleDependencies(TArray<AActor*>& out_dismantleDependencies) const;
	virtual void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const {}
	/** Why it cannot go now, together with all that the player chose. Appends; asked only of those that support it. */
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
	/** The build gun passes over it while it takes things down. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldBlockDismantleSample() const;
	virtual bool ShouldBlockDismantleSample_Implementation() const { return false; }

	UFUNCTION(BlueprintNativeEvent)
	FText GetDismantleDisplayName(AQPCharacterPlayer* byCharacter) const;
	virtual FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const { return FText::GetEmpty(); }

	/** Another building is about to take its place, and has taken it. */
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
