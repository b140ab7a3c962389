#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintProxy.generated.h"

class AQPBuildable;
class UBoxComponent;
class UQPBlueprintDescriptor;

/** Buildings of one class that are records of AQPLightweightBuildableSubsystem. */
USTRUCT()
struct FBuildableClassLightweightIndices
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TSubclassOf<AQPBuildable> BuildableClass;
	UPROPERTY(SaveGame)
	TArray<int32> Indices;
};

/**
 * Holds together what was placed with one blueprint, so that it can be taken down as one.
 *
 * Its buildings enter and leave by themselves, with an actor or without. It goes with the last of them.
 */
UCLASS()
class VARNHOLT_API AQPBlueprintProxy : public AActor, public IQPSaveInterface, public IQPDismantleInterface
{
	GENERATED_BODY()
public:
	AQPBlueprintProxy();

	/** The actor itself, or the one that a building was placed with; null for anything else. */
	static AQPBlueprintProxy* Find(AActor* actor);
	/** Before it begins to play. The bounds are around all buildings, as the proxy sees them. */
	void Setup(const FText& blueprintName, const FBox& localBounds);
	const FText& GetBlueprintName() const { return mBlueprintName; }
	const UBoxComponent* GetBoundingBox() const { return mBoundingBox; }
	/** Null when it is stored no longer. */
	UQPBlueprintDescriptor* GetBlueprintDescriptor();

	// What belongs to it. Server.

	void RegisterBuildable(AQPBuildable* buildable);
	void UnregisterBuildable(AQPBuildable* buildable);
	void RegisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	void UnregisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** They know from now on whose they are. */
	void AssignBuildables(const TArray<AQPBuildable*>& buildables);

	const TArray<TObjectPtr<AQPBuildable>>& GetBuildables() const { return mBuildables; }
	/** Appends them and answers how many there are. */
	int32 CollectBuildables(TArray<AQPBuildable*>& out_buildables) const;
	const TArray<FBuildableClassLightweightIndices>& GetLightweightClassAndIndices() const { return mLightweightClassAndIndices; }
	bool HasAnyLightweightInstances() const;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override;
	bool NeedTransform_Implementation() override { return true; }

	// Taking all of it down. The proxy itself goes with the last building.

	bool CanDismantle_Implementation() const override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const override;
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;

private:
	UFUNCTION()
	void OnRep_BlueprintName();
	UFUNCTION()
	void OnRep_LocalBounds();
	UFUNCTION()
	void OnRep_LightweightIndices();
	FBuildableClassLightweightIndices& FindOrAddLightweightIndiceEntry(TSubclassOf<AQPBuildable> buildableClass);
	/** Where the building stands in the list, or INDEX_NONE. */
	int32 FindBuildable(const AQPBuildable* buildable) const;
	/** It goes when nothing is left. */
	void OnMemberLeft();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mBoundingBox;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BlueprintName)
	FText mBlueprintName;
	/** Of that name, once somebody has asked. */
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mBlueprintDescriptor;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_LocalBounds)
	FBox mLocalBounds;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
	/** Server: where each of them stands in that list, which may have thousands. */
	TMap<const AQPBuildable*, int32> mPlaces;
	UPROPERTY(ReplicatedUsing = OnRep_LightweightIndices)
	TArray<FBuildableClassLightweightIndices> mLightweightClassAndIndices;
};
