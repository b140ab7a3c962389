#pragma once

#include "Items/QPItemDescriptor.h"
#include "Railways/QPRailroadVehicle.h"
#include "UObject/SoftObjectPtr.h"
#include "QPFreightWagon.generated.h"

class UDamageType;
class UQPInteractWidget;
class UQPInventoryComponent;
class UStaticMesh;
class UStaticMeshComponent;

/** What a wagon carries, and a platform moves. */
UENUM(BlueprintType)
enum class EFreightCargoType : uint8
{
	/** Nothing yet: the first platform that loads it decides. */
	FCT_NONE,
	FCT_Standard,
	FCT_Liquid,
	FCT_MAX
};

/** Carries items in a container or a fluid in a tank. Empty, it takes either. */
UCLASS()
class VARNHOLT_API AQPFreightWagon : public AQPRailroadVehicle
{
	GENERATED_BODY()
public:
	/** What shows its container. */
	static const FName CargoMeshComponentName;

	AQPFreightWagon();
	void BeginPlay() override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const override { return mVehicleMovement; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFreightInventory() const { return mStorageInventory; }
	UFUNCTION(BlueprintPure)
	EFreightCargoType GetFreightCargoType() const { return mFreightCargoType; }
	/** Its slots for items. While it is empty it may have none of them. */
	int32 GetInventorySize() const { return mInventorySize; }
	/** What its tank holds. */
	UFUNCTION(BlueprintPure)
	int32 GetScaledFluidStackSize() const { return mCachedFluidStackSize * mFluidStackSizeMultiplier; }
	bool CanDockWithPlatformOfType(EFreightCargoType type) const
	{
		return mFreightCargoType == EFreightCargoType::FCT_NONE || mFreightCargoType == type;
	}

	// For whoever fills or empties it without telling the listeners of its inventory.

	/** FCT_NONE asks what lies in it; any other type is for an empty one. The inventory is laid out for it. */
	void UpdateFreightCargoType(EFreightCargoType type);
	void SetTransitoryCargoType(EFreightCargoType type) { mTransitoryCargoType = type; }
	/** Its train weighs more or less now. */
	void UpdateFreightPayloadMass();
	/** From 0 to 1. */
	float GetInventoryFilledPercentage() const;
	void SetCargoMeshVisibility(bool isVisible);
	/** A container lands on it: whoever stands there is thrown off. Server. */
	void KillOverlappedCharacters();

	bool IsUseable_Implementation() const override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

protected:
	UFUNCTION()
	void OnItemAddedToFreight(TSubclassOf<UQPItemDescriptor> itemClass, int32 numAdded, UQPInventoryComponent* sourceInventory);
	UFUNCTION()
	void OnItemRemovedFromFreight(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory);
	UStaticMesh* GetCargoStaticMesh() const;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mInteractWidgetClass;
	UPROPERTY()
	EFreightCargoType mFreightCargoType = EFreightCargoType::FCT_NONE;
	/** Of players on whom the container lands. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UDamageType> mFreightDropDamageClass;
	/** While it is empty: what the platform is about to load. */
	UPROPERTY()
	EFreightCargoType mTransitoryCargoType = EFreightCargoType::FCT_NONE;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPRailroadVehicleMovementComponent> mVehicleMovement;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UStaticMesh> mContainerMeshStandard;
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<UStaticMesh> mContainerMeshLiquid;
	/** Slots for items. */
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 24;
	UPROPERTY(EditDefaultsOnly)
	EStackSize mFluidStackSizeDefault = EStackSize::SS_ONE;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 0;
	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> mCargoMeshComponent;
	/** Where the container lies after the wagon has derailed. */
	UPROPERTY(SaveGame, Replicated)
	FTransform mCargoMeshComponentDerailedTransform;
	int32 mCachedFluidStackSize = 0;
};
