#pragma once

#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "QPPipelineHologram.generated.h"

class AQPBuildablePassthrough;
class AQPBuildablePipeline;
class AQPPipelineSupportHologram;
class AQPWallAttachmentHologram;
class UQPPipeConnectionComponentBase;

/** Preview of a pipe or travel tube. Its ends can snap to connections, supports and holes in floors. */
UCLASS()
class VARNHOLT_API AQPPipelineHologram : public AQPSupportedSplineHologram
{
	GENERATED_BODY()
public:
	AQPPipelineHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;

	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	/** Calculates the route of the pipe between its two ends. */
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void Scroll(int32 delta) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void ResetBuildSteps() override;
	AActor* GetUpgradedActor() const override;
	float GetHologramHoverHeight() const override { return 175.f; }
	/** Returns how many times the price of the recipe has to be paid: once for every two meshes of the pipe. */
	int32 GetBaseCostMultiplier() const override;
	UQPConnectionComponent* GetSnappedConnection(int32 end) const override;
	float GetMinChordLength() const override { return mMeshLength / 2; }

protected:
	FSupports GetSupports(int32 end) const override;
	AQPSupportHologram* GetStandingSupport(int32 end) const override;
	bool IsEndHeld(int32 end) const override { return GetSnappedConnection(end) || GetPassthrough(end); }
	void ForgetSnapped(int32 end) override;
	/**
	 * Returns the maximum distance between the end and its connection. Greater in a passthrough, because the connected pipe may be on the
	 * other side of the floor.
	 */
	double GetReachOfEnd(int32 end) const override;
	bool TakeNewPartners() override;
	bool IsEndLost(int32 end) const override;
	USceneComponent* GetEndComponent(int32 end) const override;
	void OnStartPlaced() override;
	void ResetEndSupport() override;
	bool CanTakePlaceOf(const AActor* line) const override;
	void SetUpgradedLine(AActor* line) override;
	void TakeShapeOf(const AActor* line) override;
	void TakeConnectionsOf(const AActor* line) override;

	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	/** Returns false if the pipe would connect two different fluids. */
	bool ValidateFluidRequirements() const;
	/** Returns the distance along the pipe of the first bend that is too tight, or -1. */
	float ValidateCurvatureAndReturnFaultyPosition() const;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	TArray<UQPPipeConnectionComponent*> GetRelevantPipeConnectionsForGuidelines() const override;

	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;
	/** Places the preview's connections at the ends of the spline. They face out of the pipe. */
	void UpdateConnectionComponentsFromSplineData();

	// Previews of the supports. Each end gets either a standing support or a wall support.

	UPROPERTY(Replicated)
	TObjectPtr<AQPPipelineSupportHologram> mChildPoleHologram[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPWallAttachmentHologram> mChildWallPoleHologram[2];
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mChildWallPoleConnection[2];
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPipelineSupportRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPipelineWallSupportRecipe;

	/** Connections of the preview itself */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionComponents[2];
	/** Connections of other buildings to which the ends are snapped */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponents[2];
	/** Passthroughs (holes in floors) at the two ends. Null where there is none. */
	UPROPERTY(Replicated, CustomSerialization)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildablePipeline> mUpgradedPipeline;

	UPROPERTY(EditDefaultsOnly)
	float mBendRadius = 199.f;
	/** Bend radius of horizontal routes */
	UPROPERTY(EditDefaultsOnly)
	float mBendRadius2D = 199.f;
	UPROPERTY(EditDefaultsOnly)
	float mMinBendRadius = 75.f;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeAuto;
	/** Build mode in which the pipe bends only horizontally */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeAuto2D;
	/** Build mode in which the pipe is one smooth curve */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeNoodle;
	/** Build mode in which the pipe consists of horizontal and vertical parts */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeHorzToVert;

	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> mMeshMaterial;

private:
	/** End of the pipe. Normal points into the pipe, or is zero if any direction is allowed. */
	struct FPipeEnd
	{
		FVector At(double distance) const { return Location + Normal * distance; }

		FVector Location = FVector::ZeroVector;
		FVector Normal = FVector::ZeroVector;
	};

	AQPBuildablePassthrough* GetPassthrough(int32 end) const;
	/** Returns the connection of the support that holds this end of the pipe. Null if there is no support. */
	UQPPipeConnectionComponentBase* FindSupportConnection(int32 end) const;
	bool TrySnapToPassthrough(const FHitResult& hitResult);
	bool TrySnapToConnection(const FHitResult& hitResult);

	// Ends of the pipe (QPPipelineHologramEnds.cpp)

	bool IsEndDirectionKept() const { return mHasScrolledEndPole || IsHologramLocked(); }
	bool IsEndTiltKept(const FHitResult& hitResult) const;
	FPipeEnd GetHoleEnd(const AQPBuildablePassthrough* hole, const FVector& direction) const;
	FPipeEnd FindStart(const FHitResult& hitResult) const;
	void RouteStub(const FHitResult& hitResult);
	void RoutePipe(const FHitResult& hitResult);
	FPipeEnd FindEndOnStand(const FPipeEnd& start, const FHitResult& hitResult) const;
	FPipeEnd FindEndOnWall(const FPipeEnd& start) const;
	FPipeEnd FindEndInHole(const FHitResult& hitResult) const;
	/** Returns the axis of the start connection that is closest to the player's aim. Zero if the player aims near the start. */
	FVector FindMainDirection(const FPipeEnd& start, const FVector& aim) const;
	/** Returns the horizontal direction from `end` back toward the start of the pipe. */
	FVector FindLevelNormal(const FPipeEnd& start, const FVector& end) const;
	void TurnSupportToEnd(const FPipeEnd& end);

	// Routing, in the local space of the preview (QPPipelineRouting.cpp)

	/** Routes the pipe as the build mode requires. Unlike the functions below, takes the ends in world space. */
	void RouteSelectedSplineMode(const FPipeEnd& start, const FPipeEnd& end, bool isAutomatic = false);
	void AutoRouteSpline(const FPipeEnd& start, const FPipeEnd& end);
	void Auto2DRouteSpline(const FPipeEnd& start, const FPipeEnd& end);
	void AutoRouteNoodleSpline(const FPipeEnd& start, const FPipeEnd& end);
	void HorizontalAndVerticalRouteSplineNew(const FPipeEnd& start, const FPipeEnd& end);
	/**
	 * Returns the length of the straight part at this end, in cm: the connection's clearance, or withoutConnection, but at least `least`.
	 */
	float GetEndClearance(int32 end, float withoutConnection, float least) const;
	/** Returns mBendRadius, or a smaller radius if the ends are close. */
	float GetBendRadius(double distance) const;

	/** True if the player's settings keep the vertical angle of the second support. Otherwise, the preview resets the angle. */
	static bool sPreserveEndPoleVerticalAngle;
	float mMeshLength = 0.f;
	bool mHasScrolledEndPole = false;
	/** If the pipe starts in a passthrough, the direction in which it leaves the passthrough */
	FVector mPassthroughSnapDirection = FVector::UpVector;
};
