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
 * Surveys the land around it while it has power: uncovers the map, marks the resource nodes that players can scan for, and counts what else
 * there is to find. Its mark on the map tells the counts to everybody.
 *
 * The server looks, and never by time: when the tower comes, when it starts, when players learn to find something, and when
 * AQPScannableSubsystem tells that something has come or gone.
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
	/** However high it is. */
	UFUNCTION(BlueprintPure)
	bool IsLocationWithinRevealRadius(const FVector& location) const;
	/** Null while this machine does not know it. */
	UFUNCTION(BlueprintCallable)
	UQPRadarTowerRepresentation* FindRadarTowerRepresentation();

	// What it finds. Server.

	/** Those that players can look for with it. */
	TArray<TSubclassOf<UQPItemDescriptor>> GetAvailableScannableDescriptors() const;
	/** Counts everything anew. */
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

	/** Above its foot: there its mark is on the compass. */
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

	/** A placed actor counts under each class that it derives from. False when there is none. */
	bool CountPlacedActor(const UClass* actorClass, int32 change);
	/** A creature counts once: as its own class, or else as the first that it derives from. */
	bool CountCreature(const UClass* creatureClass, int32 change);
	void Count(const UClass* scanClass, int32 change);
	void UpdateRepresentationValues();

	UPROPERTY(EditDefaultsOnly)
	float mRevealRadius = 100000.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;

	/** Those that it keeps on the map. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPResourceNodeBase>> mScannedResourceNodes;
	UPROPERTY(Transient)
	TObjectPtr<UQPRadarTowerRepresentation> mRadarTowerRepresentation;
	/** What it looks for, in the order in which players learnt it, and what it is shown as. */
	TArray<const UClass*> mScanClasses;
	TMap<const UClass*, TSubclassOf<UQPItemDescriptor>> mScanClassToDescriptor;
	/** Never 0. They stay while the tower rests. */
	TMap<TSubclassOf<UQPItemDescriptor>, int32> mFoundObjectCounts;
};
