#pragma once

#include "Items/QPItemPickup.h"
#include "QPItemPickup_Spawnable.generated.h"

class AQPCrate;
class AQPItemPickupMarker;
class ULevel;
class UStaticMeshComponent;
enum class EQPCrateType : uint8;

/**
 * Items that somebody dropped, shown as the items themselves.
 *
 * Whoever leaves items in the world does it through the functions here, on the server: they answer with a warning and nothing else
 * where they cannot.
 */
UCLASS()
class VARNHOLT_API AQPItemPickup_Spawnable : public AQPItemPickup
{
	GENERATED_BODY()
public:
	AQPItemPickup_Spawnable();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	// Placing (QPItemPickupPlacement.cpp). Without a class, it is the one that the resource settings name.

	/** The items come from that inventory, whose player is remembered. */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* CreateItemDrop(UQPInventoryComponent* sourceInventory, const FInventoryStack& item,
		const FVector& spawnLocation, const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	static AQPItemPickup_Spawnable* CreateItemDrop(UWorld* world, const FInventoryStack& item, const FVector& spawnLocation,
		const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	/** A drop for each stack, spread over the ground around a place. Appends them, null for those that failed. */
	UFUNCTION(BlueprintCallable)
	static void CreateItemDropsInCylinder(UObject* worldContext, const TArray<FInventoryStack>& items,
		const FVector& aroundLocation, float sphereRadius, const TArray<AActor*>& actorsToIgnore,
		TArray<AQPItemPickup_Spawnable*>& out_itemDrops, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/** Joins a drop of the same kind that lies there and has room for all, or makes a new one. */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* AddItemToWorldStackAtLocation(UQPInventoryComponent* sourceInventory,
		const FInventoryStack& item, const FVector& spawnLocation, const FRotator& spawnRotation,
		TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/** Without ground, the place stays and the rotation is not touched. */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationAndRotation(UObject* worldContext, const FVector& fromLocation,
		const TArray<AActor*>& actorsToIgnore, FVector& out_location, FRotator& out_rotation);
	/** Where something lands that the actor drops: on a drop that it can join, or on the ground within sight. */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationInfrontOfActor(
		AActor* sourceActor, float offsetLength, const FInventoryStack& item, FVector& out_location, FRotator& out_rotation);
	/** Everything in one crate. Without a class, it is the one that the factory settings name. */
	static void SpawnInventoryCrate(UWorld* world, const TArray<FInventoryStack>& items, const FVector& spawnLocation,
		const TArray<AActor*>& actorsToIgnore, AQPCrate*& out_crate, EQPCrateType crateType,
		TSubclassOf<AQPCrate> crateClass = nullptr);
	/** What has just been taken down stood in that box. What players have put down on it falls to the ground in the next frame. */
	static void LetFall(const UWorld* world, const FBox& from);
	/** Server: players have just put this down. If that was on a vehicle, it falls once that has driven away. */
	static void LetFallFromVehicle(AActor* thing);
	/** Places for things of that size, next to each other in a circle. False when not even one fits. */
	static bool GenerateSpheresInCapsule(
		const FVector& center, float capsuleRadius, float sphereRadius, TArray<FVector>& out_locations);

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	bool ShouldSave_Implementation() const override { return GetPickupItemClass() != nullptr; }
	bool NeedTransform_Implementation() override { return true; }

	UFUNCTION(BlueprintImplementableEvent)
	void PlaySpawnEffect();
	/** What is heard when somebody takes an item that has no sound of its own. May be null. */
	static UAkAudioEvent* GetDefaultPickupSound();

protected:
	/** Only what lay in the world before anybody had it: the cargo of drop pods. */
	bool ShouldBeRegisteredForPickup() const override;
	void PlayPickupEffectImpl() override;
	/** Dropped equipment wears the colours of the first slot. */
	UFUNCTION()
	void OnColorUpdated(uint8 index);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mPickupSound;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UStaticMeshComponent> mMeshComponent;

private:
	/** Gives it the looks of its items. */
	void UpdateMesh();

	/** Made anew after each load. */
	UPROPERTY()
	TObjectPtr<AQPItemPickupMarker> mPickupMarker;
	/** At its next begin of play. */
	UPROPERTY(SaveGame)
	bool mPlaySpawnEffect = false;
};
