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

	/**
	 * Creates an actor for dropped items. The player who owns sourceInventory is stored as the last holder of the items. No items are
	 * removed from sourceInventory.
	 */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* CreateItemDrop(UQPInventoryComponent* sourceInventory, const FInventoryStack& item,
		const FVector& spawnLocation, const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	static AQPItemPickup_Spawnable* CreateItemDrop(UWorld* world, const FInventoryStack& item, const FVector& spawnLocation,
		const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr,
		ULevel* levelOverride = nullptr, FName nameOverride = FName());
	/**
	 * Creates an actor for each dropped stack, spread over the ground around a location. Appends the actors to the array, and null for each
	 * actor that could not be created.
	 */
	UFUNCTION(BlueprintCallable)
	static void CreateItemDropsInCylinder(UObject* worldContext, const TArray<FInventoryStack>& items,
		const FVector& aroundLocation, float sphereRadius, const TArray<AActor*>& actorsToIgnore,
		TArray<AQPItemPickup_Spawnable*>& out_itemDrops, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/**
	 * Adds the items to an existing actor with dropped items of the same type, if it has room for all of them. Otherwise, creates a new
	 * actor.
	 */
	UFUNCTION(BlueprintCallable)
	static AQPItemPickup_Spawnable* AddItemToWorldStackAtLocation(UQPInventoryComponent* sourceInventory,
		const FInventoryStack& item, const FVector& spawnLocation, const FRotator& spawnRotation,
		TSubclassOf<AQPItemPickup_Spawnable> itemDropClass = nullptr);
	/** Finds the ground below a location. If there is none, returns fromLocation and does not change the rotation. */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationAndRotation(UObject* worldContext, const FVector& fromLocation,
		const TArray<AActor*>& actorsToIgnore, FVector& out_location, FRotator& out_rotation);
	/**
	 * Finds the location for an item that sourceActor drops. If the item can be added to other dropped items nearby, this is their
	 * location. Otherwise it is on the ground in front of sourceActor.
	 */
	UFUNCTION(BlueprintCallable)
	static void FindGroundLocationInfrontOfActor(
		AActor* sourceActor, float offsetLength, const FInventoryStack& item, FVector& out_location, FRotator& out_rotation);
	/** Puts all items into one crate. If crateClass is null, the class from the factory settings is used. */
	static void SpawnInventoryCrate(UWorld* world, const TArray<FInventoryStack>& items, const FVector& spawnLocation,
		const TArray<AActor*>& actorsToIgnore, AQPCrate*& out_crate, EQPCrateType crateType,
		TSubclassOf<AQPCrate> crateClass = nullptr);
	/** Called when an object with these bounds was removed. Objects that players had put on it fall to the ground in the next frame. */
	static void LetFall(const UWorld* world, const FBox& from);
	/**
	 * Server: called when a player has put an object down. If the object lies on a vehicle, it falls to the ground after the vehicle has
	 * driven away.
	 */
	static void LetFallFromVehicle(AActor* thing);
	/**
	 * Fills a horizontal circle with spheres that lie next to each other, and appends their locations. Returns false if not even one sphere
	 * fits.
	 */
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
	/**
	 * Returns true only for items from drop pods. The statistics do not count other dropped items as found, because players already had
	 * them.
	 */
	bool ShouldBeRegisteredForPickup() const override;
	void PlayPickupEffectImpl() override;
	/** Gives dropped equipment the colors of the first color slot. */
	UFUNCTION()
	void OnColorUpdated(uint8 index);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mPickupSound;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UStaticMeshComponent> mMeshComponent;

private:
	/** Shows the mesh of the items. */
	void UpdateMesh();

	/** Shows the items on the map. Not saved, but created again after loading. */
	UPROPERTY()
	TObjectPtr<AQPItemPickupMarker> mPickupMarker;
	/** True to play the spawn effect at the next BeginPlay. */
	UPROPERTY(SaveGame)
	bool mPlaySpawnEffect = false;
};
