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
 * The preview of a building.
 *
 * Shows where belts, pipes and wires will join it. Goes onto attachment points, floors and walls, presses itself against other
 * buildings and lines up with them. Subclasses override TrySnapToActor to choose what to snap to, and use the functions here for it.
 */
UCLASS()
class VARNHOLT_API AQPBuildableHologram : public AQPHologram
{
	GENERATED_BODY()
public:
	AQPBuildableHologram();

	// Tags of the meshes that mark connections.

	static const FName mInputConnectionMeshTag;
	static const FName mOutputConnectionMeshTag;
	static const FName mNeutralConnectionMeshTag;
	static const FName mPowerConnectionMeshTag;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) override;
	void PostConstructMessageDeserialization() override;

	// The placement of a frame (QPBuildableHologram.cpp).

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	void SetHologramNudgeLocation() override;
	/** Onto an attachment point. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Onto the floor, and against what stands near. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	/** Shows the guidelines. */
	void PostHologramPlacement(const FHitResult& hitResult) override;

	void ScrollRotate(int32 delta, int32 step) override;
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	/** On a floor: along the floor's own axes. */
	ENudgeFailReason NudgeTowardsWorldDirection(const FVector& Direction) override;

	// Building it (QPBuildableHologramConstruction.cpp).

	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	AQPBuildable* GetSnappedBuilding() const { return mSnappedBuilding; }
	bool GetNeedsValidFloor() const { return mNeedsValidFloor; }
	void SetNeedsValidFloor(bool needsValidFloor) { mNeedsValidFloor = needsValidFloor; }
	void SetSuppressBuildEffect(bool suppress) { mSuppressBuildEffect = suppress; }
	bool GetHideGuidelineVisuals() const { return mHideGuidelineVisuals; }
	void SetHideGuidelineVisuals(bool hide) { mHideGuidelineVisuals = hide; }
	// How it marks connections. Blueprints ask the class defaults, for each of their buildings.
	bool ShouldUseConveyorConnectionFrameMesh() const { return mUseConveyorConnectionFrameMesh; }
	bool ShouldUseConveyorConnectionArrowMesh() const { return mUseConveyorConnectionArrowMesh; }
	bool ShouldUsePipeConnectionFrameMesh() const { return mUsePipeConnectionFrameMesh; }
	bool ShouldUsePipeConnectionArrowMesh() const { return mUsePipeConnectionArrowMesh; }
	/** The height of the steepest accepted ground's normal. */
	float GetMinPlacementFloorZ() const;

	UFUNCTION(BlueprintPure)
	TArray<UQPFactoryConnectionComponent*> GetCachedFactoryConnectionComponents() const;
	UFUNCTION(BlueprintPure)
	TArray<UQPPowerConnectionComponent*> GetCachedPowerConnectionComponents() const;
	UFUNCTION(BlueprintPure)
	TArray<UQPPipeConnectionComponent*> GetCachedPipeConnectionComponents() const;

	/** Hands colours and patterns to the preview's meshes. */
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);

	// Attachment points (QPBuildableHologramAttachment.cpp).

	/** Leaves only those of the building that one of the preview's own points fits onto, near the hit. */
	virtual void FilterAttachmentPoints(
		TArray<const FQPAttachmentPoint*>& out_points, const AQPBuildable* pBuildable, const FHitResult& hitResult) const;

	// Guidelines (QPBuildableHologramGuidelines.cpp).

	/** Of the buildings near it. Runs on workers, which only read. */
	virtual bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const;
	/** Jumps onto the best one, if any is near enough. */
	void SnapHologramToGuidelines();
	FQPHologramGuidelineSnapResult SnapLocationToGuidelines(const FVector& location) const;

protected:
	/** Takes away the grass and bushes in the place of what is built. Once that has begun to play: before, lines have no shape. */
	static void ClearPlants(const AQPBuildable& buildable);

	// Snapping (QPBuildableHologramSnapping.cpp). Places and rotations go in as aimed at and come out as snapped.

	/** Leaves what it was snapped to in the last frame. Those that choose what to snap to begin with it. */
	void Unsnap();
	void SnapToFloor(AQPBuildable* floor, FVector& out_location, FRotator& out_rotation);
	/**
	 * @param toViewer   from the hit to the player: decides on which face
	 * @param snapAxis   the preview's axis that points out of the wall
	 */
	void SnapToWall(AQPBuildableWall* wall, const FVector& toViewer, const FVector& hitLocation, EAxis::Type snapAxis,
		const FVector& snapOffset, float rotationDegrees, FVector& out_location, FRotator& out_rotation);
	/** @param localSideDirection   out of the face, as the foundation sees it */
	void SnapToFoundationSide(AQPBuildableFoundation* foundation, const FVector& localSideDirection, EAxis::Type snapAxis,
		FVector& out_location, FRotator& out_rotation);
	/** Whatever stands around it that it could line up with. */
	virtual TArray<AActor*> FindActorsForGuidelines(float reach) const;
	virtual bool CanSnapToClearanceOf(const AActor& actor) const { return true; }
	/** Presses it against the clearance of the building that the player means. */
	void HandleClearanceSnapping(FVector& out_location, FRotator& out_rotation, const FHitResult& hitResult);
	void SnapToClearanceBox(
		const AActor* targetActor, const FVector& referencePoint, FVector& out_location, FRotator& out_rotation);
	/** The player's turn, in steps that begin at a direction of the building. */
	FRotator SnapYawToDirection(const FVector& direction, bool roundBase = false) const;
	/** Its snap axis points out of a face, and it stands as upright as it can. */
	static FQuat MakeSnapRotation(EAxis::Type snapAxis, const FVector& outOfFace, const FVector& up);
	/** As a building sees it: without its scale, where that is zero. */
	static FVector GetLocalNormal(const AActor* building, const FVector& normal);

	/** Up and down a wall, and along it. */
	ENudgeFailReason NudgeOnWall(const FVector& nudgeInput, const FHitResult& hitResult);

	/** Of several own points that fit, the one that the player scrolled to. */
	virtual const FQPAttachmentPoint* SelectCandidateForAttachment(const TArray<const FQPAttachmentPoint*>& candidates,
		AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FHitResult& hitResult);
	/** Puts the own point onto the target, face to face. */
	virtual void CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult, AQPBuildable* pBuildable,
		const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint);

	/** Its own connections that make guidelines. */
	virtual TArray<UQPFactoryConnectionComponent*> GetRelevantFactoryConnectionsForGuidelines() const;
	virtual TArray<UQPPipeConnectionComponent*> GetRelevantPipeConnectionsForGuidelines() const;
	/** As if the preview stood there. With a curve, the tolerance depends on the distance. */
	void GatherNearbyGuidelines(const FVector& location, TArray<FQPHologramGuidelineData>& out_guidelines, float lateralTolerance,
		float angleThreshold, const FRuntimeFloatCurve* distanceCurve = nullptr) const;
	void UpdateGuidelineVisuals(const TArray<FQPHologramGuidelineData>& guidelines);

	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void CheckValidPlacement() override;
	/** Whether it stands on ground that is not too steep. */
	virtual void CheckValidFloor();
	/** What stands in a blueprint designer does not join what stands outside. */
	virtual void CheckBlueprintCommingling();
	FTransform GetNudgeSpaceTransform() const override;

	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	// Meshes that show where things will join. Without a parent they hang from the connection.
	void SetupFactoryConnectionMesh(
		UQPFactoryConnectionComponent* connection, bool useFrame, bool useArrow, USceneComponent* parent = nullptr);
	void SetupPipeConnectionMesh(
		UQPPipeConnectionComponentBase* connection, bool useFrame, bool useArrow, USceneComponent* parent = nullptr);
	void SetupPowerConnectionMesh(UQPPowerConnectionComponent* connection, USceneComponent* parent = nullptr);
	/** One more arrow, for a connection whose direction shows only while it is placed. Null unless things go in or out. */
	static UStaticMeshComponent* CreateFactoryConnectionArrow(
		UQPFactoryConnectionComponent* connection, EFactoryConnectionDirection direction, const FVector& place);
	/** One where fluid comes out. */
	static UStaticMeshComponent* CreatePipeOutletArrow(UQPPipeConnectionComponentBase* connection, const FVector& place);

	// What the new building is told, in this order. The first two come before it is finished, the last one before it begins to play.

	virtual void PreConfigureActor(AQPBuildable* inBuildable) {}
	virtual void ConfigureActor(AQPBuildable* inBuildable) const;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveConfigureActor(AQPBuildable* inBuildable) const;
	void ConfigureBuildEffect(AQPBuildable* inBuildable) const;
	/** Also joins it to what was joined to the building that it replaces. */
	virtual void ConfigureComponents(AQPBuildable* inBuildable) const;
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveConfigureComponents(AQPBuildable* inBuildable) const;

	/** Degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPlacementFloorAngle = 35.f;
	UPROPERTY(EditDefaultsOnly)
	bool mNeedsValidFloor = true;
	/** Turns by 45 degrees on other buildings, not by 90. */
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

	// What it is snapped to in this frame.

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildable> mSnappedBuilding;
	/** The floor that it stands on. */
	UPROPERTY()
	TObjectPtr<AQPBuildable> mSnappedFloor;
	/** The wall that it hangs on. */
	UPROPERTY()
	TObjectPtr<AQPBuildable> mSnappedWall;
	FVector mSnappedSideDirection = FVector::ZeroVector;
	bool mIsSnappedToClearanceBox = false;
	UPROPERTY()
	FQPHologramGuidelineSnapResult mGuidelineSnapResult;

	/** Its own. */
	UPROPERTY()
	TArray<FQPAttachmentPoint> mAttachmentPoints;
	/** Points of other buildings: only to be compared once the frame is over, for the building may be gone. */
	const FQPAttachmentPoint* mSnappedAttachmentPoint = nullptr;
	const FQPAttachmentPoint* mPreviousSnappedAttachmentPoint = nullptr;
	const FQPAttachmentPoint* mOwnSnappedAttachmentPoint = nullptr;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapWithAttachmentPoints = true;
	/** Cannot be placed on buildings that have no point for it. */
	UPROPERTY(EditDefaultsOnly)
	bool mMustSnapToAttachmentPoint = false;
	UPROPERTY(EditDefaultsOnly)
	float mAttachmentPointSnapDistanceThreshold = 500.f;
	int32 mAttachmentCandidateIndex = 0;

	/** For the building, too. */
	UPROPERTY()
	FFactoryCustomizationData mCustomizationData;
	UPROPERTY()
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mDefaultSwatch;

private:
	/** Two colours, and whether things flow from the first to the second. */
	static constexpr int32 GuidelineFloats = 7;

	bool IsBeside(const AQPBuildable* building) const;
	/** Machines stand on and beside each other, and share no room. */
	bool IsMachineInside(const AQPBuildable* building) const;
	/** Looks for the ground below each foot. Returns how far the building has to rise for the highest one. */
	float PlaceFeet(const FVector& location, const FRotator& rotation);
	const AActor* FindBuildingInTheWay(const FBox& ownBox, const FVector& location, const FRotator& rotation,
		double heightTolerance, const TArray<AActor*>& ignored) const;
	void CreateGuidelineMeshes();
	void AddGuidelineMesh(const FQPHologramGuidelineData& guideline);
	/** False: no point there fits. */
	bool SnapToAttachmentPoint(AQPBuildable* buildable, const FHitResult& hitResult);
	void DelayApplyPrimitiveData() { ApplyMeshPrimitiveData(mCustomizationData); }
	void RejoinConnections(AQPBuildable* newBuildable, AActor* upgradedActor) const;
	void RejoinWires(AQPBuildable* newBuildable, AActor* upgradedActor) const;
	void RejoinPipes(AQPBuildable* newBuildable, AActor* upgradedActor) const;

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedGuidelineMeshComponent;
};
