#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Holograms/QPHologram.h"
#include "Holograms/QPHologramGuidelines.h"
#include "QPBuildableHologram.generated.h"

class AQPBuildableFoundation;
class AQPBuildableWall;
class UInstancedStaticMeshComponent;
class UQPFactoryConnectionComponent;
class UQPFactoryLegsComponent;
class UQPPipeConnectionComponent;
class UQPPipeConnectionComponentBase;
class UQPPowerConnectionComponent;
class UStaticMesh;
enum class EFactoryConnectionDirection : uint8;
struct FRuntimeFloatCurve;

/**
 * Preview of a building.
 *
 * Shows where belts, pipes and wires can connect. Snaps to attachment points, floors, walls, guidelines (lines through nearby buildings)
 * and clearance (the space that nothing else may occupy). Subclasses override TrySnapToActor to choose between them.
 */
UCLASS()
class VARNHOLT_API AQPBuildableHologram : public AQPHologram
{
	GENERATED_BODY()
public:
	AQPBuildableHologram();

	// Tags of the meshes that mark connections

	static const FName mInputConnectionMeshTag;
	static const FName mOutputConnectionMeshTag;
	static const FName mNeutralConnectionMeshTag;
	static const FName mPowerConnectionMeshTag;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) override;
	void PostConstructMessageDeserialization() override;

	// Placement in each frame (QPBuildableHologram.cpp)

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	void SetHologramNudgeLocation() override;
	/** Snaps to an attachment point of the building at which the player aims. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Places the preview on the targeted floor, directly next to another building if one is near. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	/** Updates the guidelines. */
	void PostHologramPlacement(const FHitResult& hitResult) override;

	void ScrollRotate(int32 delta, int32 step) override;
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	/** If the preview stands on a floor, nudges it along the axes of that floor. */
	ENudgeFailReason NudgeTowardsWorldDirection(const FVector& Direction) override;

	// Construction (QPBuildableHologramConstruction.cpp)

	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	AQPBuildable* GetSnappedBuilding() const { return mSnappedBuilding; }
	bool GetNeedsValidFloor() const { return mNeedsValidFloor; }
	void SetNeedsValidFloor(bool needsValidFloor) { mNeedsValidFloor = needsValidFloor; }
	void SetSuppressBuildEffect(bool suppress) { mSuppressBuildEffect = suppress; }
	bool GetHideGuidelineVisuals() const { return mHideGuidelineVisuals; }
	void SetHideGuidelineVisuals(bool hide) { mHideGuidelineVisuals = hide; }
	// Return true if the preview marks its connections with these meshes.
	bool ShouldUseConveyorConnectionFrameMesh() const { return mUseConveyorConnectionFrameMesh; }
	bool ShouldUseConveyorConnectionArrowMesh() const { return mUseConveyorConnectionArrowMesh; }
	bool ShouldUsePipeConnectionFrameMesh() const { return mUsePipeConnectionFrameMesh; }
	bool ShouldUsePipeConnectionArrowMesh() const { return mUsePipeConnectionArrowMesh; }
	/** Returns the minimum Z component that the normal of the ground must have. Steeper ground is not accepted. */
	float GetMinPlacementFloorZ() const;

	UFUNCTION(BlueprintPure)
	TArray<UQPFactoryConnectionComponent*> GetCachedFactoryConnectionComponents() const;
	UFUNCTION(BlueprintPure)
	TArray<UQPPowerConnectionComponent*> GetCachedPowerConnectionComponents() const;
	UFUNCTION(BlueprintPure)
	TArray<UQPPipeConnectionComponent*> GetCachedPipeConnectionComponents() const;

	/** Applies colors and patterns to the meshes of the preview. */
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);

	// Attachment points (QPBuildableHologramAttachment.cpp)

	/** Removes attachment points that are too far from the targeted location, or that fit none of the preview's points. */
	virtual void FilterAttachmentPoints(
		TArray<const FQPAttachmentPoint*>& out_points, const AQPBuildable* pBuildable, const FHitResult& hitResult) const;

	// Guidelines (QPBuildableHologramGuidelines.cpp)

	/** Returns true if guidelines can start at the nearby actor. Called on worker threads, so overrides must not change anything. */
	virtual bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const;
	/** Moves the preview onto the best guideline, if one is near enough. */
	void SnapHologramToGuidelines();
	FQPHologramGuidelineSnapResult SnapLocationToGuidelines(const FVector& location) const;

protected:
	/** Removes grass and bushes. Call this after BeginPlay, because belts and tracks have no shape before. */
	static void ClearPlants(const AQPBuildable& buildable);

	// Snapping (QPBuildableHologramSnapping.cpp). The caller sets the out_ parameters to the targeted location. The functions change them
	// to the snapped location.

	/** Resets the snapped building. Overrides of TrySnapToActor without a Super call have to call this first. */
	void Unsnap();
	void SnapToFloor(AQPBuildable* floor, FVector& out_location, FRotator& out_rotation);
	/**
	 * @param toViewer   from the hit to the player: decides which face of the wall is used
	 * @param snapAxis   axis of the preview that points out of the wall
	 */
	void SnapToWall(AQPBuildableWall* wall, const FVector& toViewer, const FVector& hitLocation, EAxis::Type snapAxis,
		const FVector& snapOffset, float rotationDegrees, FVector& out_location, FRotator& out_rotation);
	/** @param localSideDirection   normal of the face, in the foundation's space */
	void SnapToFoundationSide(AQPBuildableFoundation* foundation, const FVector& localSideDirection, EAxis::Type snapAxis,
		FVector& out_location, FRotator& out_rotation);
	/** Returns the actors within reach that the preview could line up with. */
	virtual TArray<AActor*> FindActorsForGuidelines(float reach) const;
	virtual bool CanSnapToClearanceOf(const AActor& actor) const { return true; }
	/** Places the preview next to the targeted building, or next to one that is in the way. */
	void HandleClearanceSnapping(FVector& out_location, FRotator& out_rotation, const FHitResult& hitResult);
	void SnapToClearanceBox(
		const AActor* targetActor, const FVector& referencePoint, FVector& out_location, FRotator& out_rotation);
	/**
	 * Returns the rotation that the player has chosen for the preview, in whole steps from the yaw of `direction`. roundBase rounds this
	 * yaw to whole degrees.
	 */
	FRotator SnapYawToDirection(const FVector& direction, bool roundBase = false) const;
	/** Returns the rotation in which the snap axis points in the direction outOfFace, and the preview stands as upright as possible. */
	static FQuat MakeSnapRotation(EAxis::Type snapAxis, const FVector& outOfFace, const FVector& up);
	/** Converts a normal from world space to the building's space. */
	static FVector GetLocalNormal(const AActor* building, const FVector& normal);

	/** Moves the preview up and down the wall, or sideways along it, when the player nudges it. */
	ENudgeFailReason NudgeOnWall(const FVector& nudgeInput, const FHitResult& hitResult);

	/** Selects one of the preview's attachment points if several of them fit. The player can scroll through them. */
	virtual const FQPAttachmentPoint* SelectCandidateForAttachment(const TArray<const FQPAttachmentPoint*>& candidates,
		AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FHitResult& hitResult);
	/** Computes the transform in which the preview's own point meets the target point, face to face. */
	virtual void CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult, AQPBuildable* pBuildable,
		const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint);

	/** Connections of the preview at which guidelines can end */
	virtual TArray<UQPFactoryConnectionComponent*> GetRelevantFactoryConnectionsForGuidelines() const;
	virtual TArray<UQPPipeConnectionComponent*> GetRelevantPipeConnectionsForGuidelines() const;
	/**
	 * Collects the guidelines for a preview at `location`.
	 * @param lateralTolerance   maximum sideways distance in cm
	 * @param distanceCurve   replaces lateralTolerance if it is not null, depending on the building's distance
	 */
	void GatherNearbyGuidelines(const FVector& location, TArray<FQPHologramGuidelineData>& out_guidelines, float lateralTolerance,
		float angleThreshold, const FRuntimeFloatCurve* distanceCurve = nullptr) const;
	void UpdateGuidelineVisuals(const TArray<FQPHologramGuidelineData>& guidelines);

	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void CheckValidPlacement() override;
	/** Returns true if the building has legs and needs them. Stacked buildings stand on the one below instead. */
	virtual bool StandsOnLegs() const { return mLegs != nullptr; }
	/** Adds a disqualifier if the ground is missing or too steep. */
	virtual void CheckValidFloor();
	/**
	 * Returns true if the preview, or a part of it, is completely in the ground or inside other buildings. Players would pay for a building
	 * there, but not find it.
	 *
	 * @param from, to   ends of the preview's center line
	 * @param toEdge   vector from the center line to an edge. The opposite edge is checked, too.
	 */
	bool IsBuried(const FVector& from, const FVector& to, const FVector& toEdge = FVector::ZeroVector) const;
	/** Adds a disqualifier if the preview snaps from inside a blueprint designer to a building outside, or the other way round. */
	virtual void CheckBlueprintCommingling();
	FTransform GetNudgeSpaceTransform() const override;

	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	// Create meshes that mark a connection. If `parent` is null, the meshes are attached to the connection.
	void SetupFactoryConnectionMesh(
		UQPFactoryConnectionComponent* connection, bool useFrame, bool useArrow, USceneComponent* parent = nullptr);
	void SetupPipeConnectionMesh(
		UQPPipeConnectionComponentBase* connection, bool useFrame, bool useArrow, USceneComponent* parent = nullptr);
	void SetupPowerConnectionMesh(UQPPowerConnectionComponent* connection, USceneComponent* parent = nullptr);
	/** Adds an arrow to a connection whose direction changes during placement. Returns null if `direction` is neither input nor output. */
	static UStaticMeshComponent* CreateFactoryConnectionArrow(
		UQPFactoryConnectionComponent* connection, EFactoryConnectionDirection direction, const FVector& place);
	static UStaticMeshComponent* CreatePipeOutletArrow(UQPPipeConnectionComponentBase* connection, const FVector& place);

	// Set up the new building, in this order. ConfigureActor runs before FinishSpawning, ConfigureComponents between FinishSpawning and
	// BeginPlay.

	virtual void PreConfigureActor(AQPBuildable* inBuildable) {}
	virtual void ConfigureActor(AQPBuildable* inBuildable) const;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveConfigureActor(AQPBuildable* inBuildable) const;
	void ConfigureBuildEffect(AQPBuildable* inBuildable) const;
	/** Sets up the new building's components. Connects it to the belts, pipes and wires of a replaced building. */
	virtual void ConfigureComponents(AQPBuildable* inBuildable) const;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveConfigureComponents(AQPBuildable* inBuildable) const;

	/** In degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPlacementFloorAngle = 35.f;
	UPROPERTY(EditDefaultsOnly)
	bool mNeedsValidFloor = true;
	/** True if the preview rotates in steps of 45 degrees on other buildings. False for steps of 90 degrees. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseGradualFoundationRotations = false;
	UPROPERTY(EditDefaultsOnly)
	float mGridSnapSize = 100.f;

	bool mUseConveyorConnectionFrameMesh = true;
	bool mUseConveyorConnectionArrowMesh = true;
	bool mUsePipeConnectionFrameMesh = true;
	bool mUsePipeConnectionArrowMesh = true;
	bool mSuppressBuildEffect = false;
	bool mHideGuidelineVisuals = false;

	UPROPERTY()
	TObjectPtr<UQPFactoryLegsComponent> mLegs;
	UPROPERTY()
	TArray<TObjectPtr<UQPFactoryConnectionComponent>> mCachedFactoryConnectionComponents;
	UPROPERTY()
	TArray<TObjectPtr<UQPPowerConnectionComponent>> mCachedPowerConnectionComponents;
	UPROPERTY()
	TArray<TObjectPtr<UQPPipeConnectionComponent>> mCachedPipeConnectionComponents;

	// Targets to which the preview is snapped in this frame

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildable> mSnappedBuilding;
	UPROPERTY()
	TObjectPtr<AQPBuildable> mSnappedFloor;
	UPROPERTY()
	TObjectPtr<AQPBuildable> mSnappedWall;
	FVector mSnappedSideDirection = FVector::ZeroVector;
	bool mIsSnappedToClearanceBox = false;
	UPROPERTY()
	FQPHologramGuidelineSnapResult mGuidelineSnapResult;

	/** Attachment points of the preview itself */
	UPROPERTY()
	TArray<FQPAttachmentPoint> mAttachmentPoints;
	/**
	 * Attachment point to which the preview is snapped. After this frame, do not dereference this pointer or the next two, because the
	 * building may be destroyed.
	 */
	const FQPAttachmentPoint* mSnappedAttachmentPoint = nullptr;
	/** Attachment point to which the preview was snapped in the last frame */
	const FQPAttachmentPoint* mPreviousSnappedAttachmentPoint = nullptr;
	/** Attachment point of the preview that meets mSnappedAttachmentPoint */
	const FQPAttachmentPoint* mOwnSnappedAttachmentPoint = nullptr;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapWithAttachmentPoints = true;
	/** True if the preview cannot be placed on buildings that have no fitting attachment point. */
	UPROPERTY(EditDefaultsOnly)
	bool mMustSnapToAttachmentPoint = false;
	UPROPERTY(EditDefaultsOnly)
	float mAttachmentPointSnapDistanceThreshold = 500.f;
	int32 mAttachmentCandidateIndex = 0;

	/** Colors of the preview, which are also passed on to the building */
	UPROPERTY()
	FFactoryCustomizationData mCustomizationData;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mDefaultSwatch;

private:
	/** Number of custom data values of a guideline mesh: two RGB colors, and 1 if items flow from start to end. */
	static constexpr int32 GuidelineFloats = 7;

	bool IsBeside(const AQPBuildable* building) const;
	/** Returns true if both this preview and the building are machines, and the two overlap. */
	bool IsMachineInside(const AQPBuildable* building) const;
	/** Traces the ground below each foot. Returns how far the building has to be raised. */
	float PlaceFeet(const FVector& location, const FRotator& rotation);
	const AActor* FindBuildingInTheWay(const FBox& ownBox, const FVector& location, const FRotator& rotation,
		double heightTolerance, const TArray<AActor*>& ignored) const;
	void CreateGuidelineMeshes();
	void AddGuidelineMesh(const FQPHologramGuidelineData& guideline);
	/** Returns false if the preview fits none of the building's attachment points. */
	bool SnapToAttachmentPoint(AQPBuildable* buildable, const FHitResult& hitResult);
	void DelayApplyPrimitiveData() { ApplyMeshPrimitiveData(mCustomizationData); }
	void RejoinConnections(AQPBuildable* newBuildable, AActor* upgradedActor) const;
	void RejoinWires(AQPBuildable* newBuildable, AActor* upgradedActor) const;
	void RejoinPipes(AQPBuildable* newBuildable, AActor* upgradedActor) const;

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedGuidelineMeshComponent;
};
