#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPBuildableRadarTower.generated.h"

class AQPCreatureSpawner;
class AQPDropPod;
class AQPResourceNodeBase;
class ULevel;
class UQPRadarTowerRepresentation;

/**
 * Scans the land around it while it has power: uncovers the map, marks the resource nodes that players can scan for, and counts other
 * objects. Its map marker shows the counts to all players.
 *
 * Only the server scans, and never at regular intervals. It scans when the tower is built or starts producing, when players unlock
 * something to scan for, and when AQPScannableSubsystem reports that an object was added or removed.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRadarTower : public AQPBuildableFactory, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPBuildableRadarTower();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	UFUNCTION(BlueprintPure)
	float GetRevealRadius() const { return mRevealRadius; }
	/** Returns true if the horizontal distance to the location is within the reveal radius. */
	UFUNCTION(BlueprintPure)
	bool IsLocationWithinRevealRadius(const FVector& location) const;
	/** Returns the map marker of the tower, or null if this client has none. */
	UFUNCTION(BlueprintCallable)
	UQPRadarTowerRepresentation* FindRadarTowerRepresentation();

	// Scanning (server only)

	/** Items that players can look for with the tower. */
	TArray<TSubclassOf<UQPItemDescriptor>> GetAvailableScannableDescriptors() const;
	/** Counts all objects within the reveal radius again. */
	void ScanForObjects();
	void TryAddCreatureSpawner(AQPCreatureSpawner* creatureSpawner);
	void TryRemoveCreatureSpawner(AQPCreatureSpawner* creatureSpawner);
	void TryRemoveDropPod(AQPDropPod* dropPod);
	void TryRemovePickup(AActor* pickup);

	bool AddAsRepresentation() override;
	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation() + FVector(0, 0, GetTowerHeight()); }
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return GetRepresentationText(); }
	void SetActorRepresentationText(const FText& newText) override { SetRepresentationText(newText); }
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_RadarTower; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override
	{
		return HasPower() ? EFogOfWarRevealType::FOWRT_StaticNoGradient : EFogOfWarRevealType::FOWRT_None;
	}
	float GetActorFogOfWarRevealRadius() override { return mRevealRadius; }

protected:
	void Factory_StartProducing() override;
	void Factory_StopProducing() override;

	/** Height of the compass marker above the base of the tower. */
	UFUNCTION(BlueprintImplementableEvent)
	float GetTowerHeight() const;
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor() const;
	UFUNCTION(BlueprintImplementableEvent)
	FText GetRepresentationText() const;
	UFUNCTION(BlueprintImplementableEvent)
	void SetRepresentationText(const FText& newText);

private:
	UFUNCTION()
	void OnNewScannableObjectUnlocked(TSubclassOf<UQPItemDescriptor> itemDescriptor);
	void OnLevelAddedToWorld(ULevel* level, UWorld* world);
	void OnProducingChanged();

	void ScanForResources();
	void ScanForResources(const ULevel& level);
	void ClearScannedResources();
	void AddResourceNodes(const TArray<AQPResourceNodeBase*>& resourceNodes);

	/** Adds `change` to the count of each matching class in mScanClasses. Returns false if there is none. */
	bool CountPlacedActor(const UClass* actorClass, int32 change);
	/** Adds `change` to the count of the creature's class or its parent class. Returns false if neither is in mScanClasses. */
	bool CountCreature(const UClass* creatureClass, int32 change);
	void Count(const UClass* scanClass, int32 change);
	void UpdateRepresentationValues();

	UPROPERTY(EditDefaultsOnly)
	float mRevealRadius = 100000.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	/** Not used by this module. For Blueprint classes, which can set and read it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TSubclassOf<UQPItemDescriptor>> mScannableDescriptors;

	/** Resource nodes that this tower keeps marked on the map. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPResourceNodeBase>> mScannedResourceNodes;
	UPROPERTY(Transient)
	TObjectPtr<UQPRadarTowerRepresentation> mRadarTowerRepresentation;
	/** Classes that the tower looks for, in the order in which players unlocked them. */
	TArray<const UClass*> mScanClasses;
	/** For each class in mScanClasses, the item descriptor that represents this class. */
	TMap<const UClass*, TSubclassOf<UQPItemDescriptor>> mScanClassToDescriptor;
	/** Number of objects found for each item descriptor. Contains only numbers above 0. Kept while the tower has no power. */
	TMap<TSubclassOf<UQPItemDescriptor>, int32> mFoundObjectCounts;
};
