#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintProxy.generated.h"

class AQPBuildable;
class UBoxComponent;
class UQPBlueprintDescriptor;

/** Lightweight buildings of one class, as indices in AQPLightweightBuildableSubsystem */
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
 * Groups everything that was placed with one blueprint, so that it can be dismantled as a whole.
 *
 * Buildings register and unregister themselves. The proxy is destroyed with the last of them.
 */
UCLASS()
class VARNHOLT_API AQPBlueprintProxy : public AActor, public IQPSaveInterface, public IQPDismantleInterface
{
	GENERATED_BODY()
public:
	AQPBlueprintProxy();

	/** Returns the actor itself if it is a proxy, or the proxy of a building. Null for other actors. */
	static AQPBlueprintProxy* Find(AActor* actor);
	/** Called before BeginPlay. The bounds enclose all buildings, in the proxy's space. */
	void Setup(const FText& blueprintName, const FBox& localBounds);
	const FText& GetBlueprintName() const { return mBlueprintName; }
	const UBoxComponent* GetBoundingBox() const { return mBoundingBox; }
	/** Returns null if the blueprint was deleted. */
	UQPBlueprintDescriptor* GetBlueprintDescriptor();

	// Buildings that were placed with the blueprint. Server only

	void RegisterBuildable(AQPBuildable* buildable);
	void UnregisterBuildable(AQPBuildable* buildable);
	void RegisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	void UnregisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** Replaces the buildings of the proxy, and sets this proxy on each of them. */
	void AssignBuildables(const TArray<AQPBuildable*>& buildables);

	const TArray<TObjectPtr<AQPBuildable>>& GetBuildables() const { return mBuildables; }
	/** Appends the buildings that have an actor, and returns their number. */
	int32 CollectBuildables(TArray<AQPBuildable*>& out_buildables) const;
	const TArray<FBuildableClassLightweightIndices>& GetLightweightClassAndIndices() const { return mLightweightClassAndIndices; }
	bool HasAnyLightweightInstances() const;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override;
	bool NeedTransform_Implementation() override { return true; }

	// Dismantling of all buildings that were placed with the blueprint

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
	/** Returns the index of the building in mBuildables, or INDEX_NONE. */
	int32 FindBuildable(const AQPBuildable* buildable) const;
	/** Destroys the proxy if it has no buildings left. */
	void OnMemberLeft();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mBoundingBox;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BlueprintName)
	FText mBlueprintName;
	/** Cached result of GetBlueprintDescriptor */
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mBlueprintDescriptor;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_LocalBounds)
	FBox mLocalBounds;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
	/** Server: index of each building in mBuildables. Makes searches fast, because a proxy may have thousands of buildings. */
	TMap<const AQPBuildable*, int32> mPlaces;
	UPROPERTY(ReplicatedUsing = OnRep_LightweightIndices)
	TArray<FBuildableClassLightweightIndices> mLightweightClassAndIndices;
};
