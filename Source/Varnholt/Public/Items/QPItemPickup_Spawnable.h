#pragma once

#include "Items/QPItemPickup.h"
#include "QPItemPickup_Spawnable.generated.h"

class AQPCrate;
class AQPItemPickupMarker;
class ULevel;
class UStaticMeshComponent;
enum class EQPCrateType : uint8;

/**
 * Dropped items, shown by their own mesh.
 *
 * All code that leaves items in the world uses the functions here, on the server. If a function cannot place the items, it logs a warning.
 */
UCLASS()
class VARNHOLT_API AQPItemPickup_Spawnable : public AQPItemPickup
{
	GENERATED_BODY()
public:
	AQPItemPickup_Spawnable();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	// Creating actors for dropped items (QPItemPickupPlacement.cpp). If itemDropClass is null, the class from the resource settings is used

	/** Creates an actor for dropped items, and stores which player owned sourceInventory. Removes no items from sourceInventory. */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* CreateItemDrop(UQPInventoryComponent* sourceInventory, const FInventoryStack& item,
		const FVector& spawnLocation, const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	static AQPItemPickup_Spawnable* CreateItemDrop(UWorld* world, const FInventoryStack& item, const FVector& spawnLocation,
		const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	/** Creates an actor for each dropped stack, spread around a location. Appends null for actors that cannot be created. */
	UFUNCTION(BlueprintCallable)
	static void CreateItemDropsInCylinder(UObject* worldContext, const TArray<FInventoryStack>& items,
		const FVector& aroundLocation, float sphereRadius, const TArray<AActor*>& actorsToIgnore,
		TArray<AQPItemPickup_Spawnable*>& out_itemDrops, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/** Adds the items to existing dropped items if there is room for all. Otherwise, creates a new actor. */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* AddItemToWorldStackAtLocation(UQPInventoryComponent* sourceInventory,
		const FInventoryStack& item, const FVector& spawnLocation, const FRotator& spawnRotation,
		TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/** Finds the ground below a location. If there is none, returns fromLocation and does not change the rotation. */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationAndRotation(UObject* worldContext, const FVector& fromLocation,
		const TArray<AActor*>& actorsToIgnore, FVector& out_location, FRotator& out_rotation);
	/** Finds the location for a dropped item: nearby items that it can join, or the ground in front of sourceActor. */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationInfrontOfActor(
		AActor* sourceActor, float offsetLength, const FInventoryStack& item, FVector& out_location, FRotator& out_rotation);
	/** Puts all items into one crate. If crateClass is null, the class from the factory settings is used. */
	static void SpawnInventoryCrate(UWorld* world, const TArray<FInventoryStack>& items, const FVector& spawnLocation,
		const TArray<AActor*>& actorsToIgnore, AQPCrate*& out_crate, EQPCrateType crateType,
		TSubclassOf<AQPCrate> crateClass = nullptr);
	/** Called when an object with these bounds was removed. Objects that players had put on it fall in the next frame. */
	static void LetFall(const UWorld* world, const FBox& from);
	/** Server: called when a player has put an object down. On a vehicle, it falls after the vehicle has driven away. */
	static void LetFallFromVehicle(AActor* thing);
	/** Appends the centers of spheres that fill a horizontal circle side by side. Returns false if not even one fits. */
	static bool GenerateSpheresInCapsule(
		const FVector& center, float capsuleRadius, float sphereRadius, TArray<FVector>& out_locations);

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	bool ShouldSave_Implementation() const override { return GetPickupItemClass() != nullptr; }
	bool NeedTransform_Implementation() override { return true; }

	UFUNCTION(BlueprintImplementableEvent)
	void PlaySpawnEffect();
	/** Sound for picking up an item that has no sound of its own. May be null. */
	static UAkAudioEvent* GetDefaultPickupSound();

protected:
	/** Returns true for items from drop pods. Statistics ignore other dropped items, because players already had them. */
	bool ShouldBeRegisteredForPickup() const override;
	void PlayPickupEffectImpl() override;
	/** Gives dropped equipment the colors of slot 0. Ignores changes of other slots. */
	UFUNCTION()
	void OnColorUpdated(uint8 index);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mPickupSound;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UStaticMeshComponent> mMeshComponent;

private:
	void UpdateMesh();

	/** Not saved, but created again after loading. */
	UPROPERTY()
	TObjectPtr<AQPItemPickupMarker> mPickupMarker;
	/** True to play the spawn effect at the next BeginPlay. */
	UPROPERTY(SaveGame)
	bool mPlaySpawnEffect = false;
};
