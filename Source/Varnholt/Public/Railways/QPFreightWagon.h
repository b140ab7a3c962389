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

/** Type of cargo that a wagon carries or a platform transfers. */
UENUM(BlueprintType)
enum class EFreightCargoType : uint8
{
	/** The wagon is empty. The first platform that loads it determines the type. */
	FCT_NONE,
	FCT_Standard,
	FCT_Liquid,
	FCT_MAX
};

/** A wagon for items in a container or a fluid in a tank. An empty wagon accepts either. */
UCLASS()
class VARNHOLT_API AQPFreightWagon : public AQPRailroadVehicle
{
	GENERATED_BODY()
public:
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
	/** Number of slots that the wagon has for items. A wagon that carries a fluid uses a single slot instead. */
	int32 GetInventorySize() const { return mInventorySize; }
	/** Capacity of the tank, in liters. */
	UFUNCTION(BlueprintPure)
	int32 GetScaledFluidStackSize() const { return mCachedFluidStackSize * mFluidStackSizeMultiplier; }
	bool CanDockWithPlatformOfType(EFreightCargoType type) const
	{
		return mFreightCargoType == EFreightCargoType::FCT_NONE || mFreightCargoType == type;
	}

	// Called by platforms after a transfer, because their transfers do not trigger the events of the wagon's inventory

	/** Sets the cargo type from the contents, or to `type` if the wagon is empty. Resizes the inventory. */
	void UpdateFreightCargoType(EFreightCargoType type);
	void SetTransitoryCargoType(EFreightCargoType type) { mTransitoryCargoType = type; }
	/** Calculates the mass of the payload from the contents, and reports the new mass to the train. */
	void UpdateFreightPayloadMass();
	/** From 0 to 1. */
	float GetInventoryFilledPercentage() const;
	void SetCargoMeshVisibility(bool isVisible);
	/** Server only. Called when a container lands on the wagon. Throws players off and damages them, usually fatally. */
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
	/** Damage type for players on whom the container lands. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UDamageType> mFreightDropDamageClass;
	/** Type of cargo that the platform is about to load into the empty wagon. */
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
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 24;
	UPROPERTY(EditDefaultsOnly)
	EStackSize mFluidStackSizeDefault = EStackSize::SS_ONE;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 0;
	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> mCargoMeshComponent;
	/** Transform of the container after the wagon has derailed. */
	UPROPERTY(SaveGame, Replicated)
	FTransform mCargoMeshComponentDerailedTransform;
	int32 mCachedFluidStackSize = 0;
};
