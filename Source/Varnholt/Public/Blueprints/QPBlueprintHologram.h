#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPBlueprintHologram.generated.h"

class AQPBlueprintHologram;
class AQPBlueprintProxy;
class UQPBlueprintDescriptor;

/** Draws a building whose components do not tell how it looks. Whatever it makes hangs from the new root. */
DECLARE_DELEGATE_ThreeParams(
	FQPBuildableVisualizer, AQPBlueprintHologram* /*hologram*/, AQPBuildable* /*buildable*/, USceneComponent* /*newRoot*/);

/**
 * The preview of a whole blueprint. Its own place is the middle of the blueprint's bottom.
 *
 * The blueprint is built out of its file in a world of its own, and copied from there: meshes, clearance and the marks of connections.
 * Building it reads the file once more. It snaps to whole blueprints, floors and walls.
 */
UCLASS()
class VARNHOLT_API AQPBlueprintHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPBlueprintHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Before it begins to play. Other machines find it by its name. */
	void SetBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	UQPBlueprintDescriptor* GetBlueprintDescriptor() const { return mBlueprintDescriptor; }
	/** As the preview sees it. */
	const FBox& GetBlueprintBounds() const { return mBlueprintBounds; }
	int32 GetNumBuildings() const { return mNewRoots.Num(); }

	/** For a class of buildings and those derived from it. The last one counts. */
	static void RegisterCustomBuildableVisualization(
		TSubclassOf<AQPBuildable> buildableClass, const FQPBuildableVisualizer& visualizer);
	static bool FindCustomVisualizer(TSubclassOf<AQPBuildable> buildableClass, FQPBuildableVisualizer& out_visualizer);

	// The placement of a frame (QPBlueprintHologramPlacement.cpp).

	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	bool ShouldBuildGunHitBlueprintProxies() const override { return IsCurrentBuildMode(mBlueprintSnapBuildMode); }
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;
	/** Only with placed blueprints. */
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;

	// Building it.

	TArray<FItemAmount> GetCost(bool includeChildren) const override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;
	/** There would be too much of it. */
	bool ShouldSetupPendingConstructionHologram() const override { return false; }
	bool PrepareForNext() override;
	void CheckValidPlacement() override;

protected:
	TArray<AActor*> FindActorsForGuidelines(float reach) const override;
	/** It lines up with the whole of what was placed, not with one piece. */
	bool CanSnapToClearanceOf(const AActor& actor) const override;
	/** Tracks may cross, but none may lie where a train platform of the blueprint has its own. */
	TSubclassOf<UQPConstructDisqualifier> GetConstructDisqualifierFromClearanceOverlap(
		EClearanceOverlapResult overlapResult, const AActor* actor) const override;
	/** Copies a component of the building that is being copied. */
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;

	/** The way to build in which it snaps to placed blueprints. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBlueprintSnapBuildMode;

private:
	UFUNCTION()
	void OnRep_BlueprintDescName();
	/** Somebody may have drawn it anew. */
	UFUNCTION()
	void OnBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor);

	// The copy of the blueprint (QPBlueprintHologramMeshes.cpp).

	/** In the place of any earlier one. */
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
	/** Puts the middle of the content above the preview's own place. */
	void AlignBuildableRootWithBounds();
	void ShowDirection();

	// Snapping.

	/** From its middle to its edge, if it were turned like that. */
	double GetExtentAlong(const FVector& direction, const FQuat& rotation) const;
	void SnapToProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult);
	void SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	void SnapToWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	/** The placed blueprint that it touches, or null. */
	AQPBlueprintProxy* FindProxyToAlignWith() const;
	void AlignWithProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult);
	void MoveTo(const FVector& location, const FQuat& rotation);

	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mBlueprintDescriptor;
	UPROPERTY(ReplicatedUsing = OnRep_BlueprintDescName)
	FString mBlueprintDescName;
	/** Of the drawing that it shows. */
	FString mShownHash;
	UPROPERTY()
	TObjectPtr<AQPBlueprintProxy> mSnappedProxy;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mBlueprintBoundsMesh;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mBlueprintDirectionMesh;
	/** Its middle is above the preview's own place, and its bottom at it. */
	FBox mBlueprintBounds;
	/** How far the content was moved for that. */
	FVector mBuildableRootOffset = FVector::ZeroVector;

	// While the blueprint is copied: its buildings stand in another world, and go when another one is shown.

	UPROPERTY(Transient)
	TObjectPtr<AQPBuildable> mCurrentDuplicatingBuildable;
	/** What stands for each building's root in the preview. All of its copy hangs from there. */
	TMap<const AQPBuildable*, USceneComponent*> mBuildableToNewRoot;
	UPROPERTY(Transient)
	TArray<TObjectPtr<USceneComponent>> mNewRoots;
	/** The roots of train platforms alone. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<USceneComponent>> mPlatformRoots;
};
