#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPBlueprintHologram.generated.h"

class AQPBlueprintHologram;
class AQPBlueprintProxy;
class UQPBlueprintDescriptor;

/**
 * Creates the preview meshes of a building, and attaches them to newRoot. Used for building classes whose appearance does not follow from
 * their components.
 */
DECLARE_DELEGATE_ThreeParams(
	FQPBuildableVisualizer, AQPBlueprintHologram* /*hologram*/, AQPBuildable* /*buildable*/, USceneComponent* /*newRoot*/);

/**
 * Preview of a whole blueprint. Its location is the center of the blueprint's bottom.
 *
 * Loads the blueprint into a separate world, and copies meshes, clearance and connections from there. Construction reads the file again.
 */
UCLASS()
class VARNHOLT_API AQPBlueprintHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPBlueprintHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Has to be called before BeginPlay. Only the name of the blueprint is replicated. */
	void SetBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	UQPBlueprintDescriptor* GetBlueprintDescriptor() const { return mBlueprintDescriptor; }
	/** In the preview's space */
	const FBox& GetBlueprintBounds() const { return mBlueprintBounds; }
	int32 GetNumBuildings() const { return mNewRoots.Num(); }

	/** Registers the function that shows buildings of `buildableClass` and its subclasses in blueprint previews. */
	static void RegisterCustomBuildableVisualization(
		TSubclassOf<AQPBuildable> buildableClass, const FQPBuildableVisualizer& visualizer);
	static bool FindCustomVisualizer(TSubclassOf<AQPBuildable> buildableClass, FQPBuildableVisualizer& out_visualizer);

	// Placement of the preview (QPBlueprintHologramPlacement.cpp)

	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	bool ShouldBuildGunHitBlueprintProxies() const override { return IsCurrentBuildMode(mBlueprintSnapBuildMode); }
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;
	/** Returns true only for placed blueprints. The preview does not line up with single buildings. */
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;

	TArray<FItemAmount> GetCost(bool includeChildren) const override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;
	/** Returns false, because a second preview of the whole blueprint would have too many meshes. */
	bool ShouldSetupPendingConstructionHologram() const override { return false; }
	bool PrepareForNext() override;
	void CheckValidPlacement() override;

protected:
	TArray<AActor*> FindActorsForGuidelines(float reach) const override;
	/** Returns false for buildings of a placed blueprint, because the preview snaps to the whole blueprint. */
	bool CanSnapToClearanceOf(const AActor& actor) const override;
	/** Does not allow a train platform of the blueprint on an existing track. */
	TSubclassOf<UQPConstructDisqualifier> GetConstructDisqualifierFromClearanceOverlap(
		EClearanceOverlapResult overlapResult, const AActor* actor) const override;
	/** Copies a component of mCurrentDuplicatingBuildable. */
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;

	/** Build mode in which the preview snaps to placed blueprints */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBlueprintSnapBuildMode;

private:
	UFUNCTION()
	void OnRep_BlueprintDescName();
	/** Updates the preview if the file of its blueprint has changed. */
	UFUNCTION()
	void OnBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor);

	// Copying the blueprint's meshes to the preview (QPBlueprintHologramMeshes.cpp)

	/** Removes an earlier copy first. */
	void SetupPreview();
	void LoadBlueprintToOtherWorld();
	void DuplicateMeshComponentsFromBuildableArray(const TArray<AQPBuildable*>& buildables);
	void DuplicateBuilding(AQPBuildable* buildable, USceneComponent* newRoot);
	USceneComponent* DuplicateMesh(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName);
	void DuplicateSpline(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName);
	UStaticMeshComponent* AddMesh(USceneComponent* parent, UStaticMesh* mesh, const FTransform& place = FTransform::Identity);
	void CreateConnectionRepresentations(const TArray<AQPBuildable*>& buildables);
	void MeasureBounds();
	/** Centers the copied buildings horizontally on the preview's location. */
	void AlignBuildableRootWithBounds();
	void ShowDirection();

	/** Returns the distance from the center of the blueprint to its edge along `direction`. `rotation` is the rotation of the preview. */
	double GetExtentAlong(const FVector& direction, const FQuat& rotation) const;
	void SnapToProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult);
	void SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	void SnapToWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	/** Returns the nearest placed blueprint that the preview overlaps, or null. */
	AQPBlueprintProxy* FindProxyToAlignWith() const;
	void AlignWithProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult);
	void MoveTo(const FVector& location, const FQuat& rotation);

	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mBlueprintDescriptor;
	UPROPERTY(ReplicatedUsing = OnRep_BlueprintDescName)
	FString mBlueprintDescName;
	/** Hash of the blueprint file that the preview shows */
	FString mShownHash;
	UPROPERTY()
	TObjectPtr<AQPBlueprintProxy> mSnappedProxy;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mBlueprintBoundsMesh;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mBlueprintDirectionMesh;
	/** In the preview's space. The preview's location is at the center of the bottom. */
	FBox mBlueprintBounds;
	/** Offset by which the copied buildings were moved, so that the center of mBlueprintBounds is above the preview's location */
	FVector mBuildableRootOffset = FVector::ZeroVector;

	// Copying the blueprint. Pointers to its buildings are only set while they are copied, because the buildings are destroyed later.

	UPROPERTY(Transient)
	TObjectPtr<AQPBuildable> mCurrentDuplicatingBuildable;
	/** Maps each building of the blueprint to the root component of its copy. */
	TMap<const AQPBuildable*, USceneComponent*> mBuildableToNewRoot;
	UPROPERTY(Transient)
	TArray<TObjectPtr<USceneComponent>> mNewRoots;
	/** The roots in mNewRoots that belong to train platforms */
	UPROPERTY(Transient)
	TArray<TObjectPtr<USceneComponent>> mPlatformRoots;
};
