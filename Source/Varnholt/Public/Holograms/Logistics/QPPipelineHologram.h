#pragma once

#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "QPPipelineHologram.generated.h"

class AQPBuildablePassthrough;
class AQPBuildablePipeline;
class AQPPipelineSupportHologram;
class AQPWallAttachmentHologram;
class UQPPipeConnectionComponentBase;

/** The preview of a pipe or a tube. Besides connections and supports, its ends may lie in holes in floors. */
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
	/** Lays the pipe. */
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void Scroll(int32 delta) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void ResetBuildSteps() override;
	AActor* GetUpgradedActor() const override;
	float GetHologramHoverHeight() const override { return 175.f; }
	/** A piece of mesh costs half as much as one of a belt. */
	int32 GetBaseCostMultiplier() const override;
	UQPConnectionComponent* GetSnappedConnection(int32 end) const override;
	float GetMinChordLength() const override { return mMeshLength / 2; }

protected:
	FSupports GetSupports(int32 end) const override;
	AQPSupportHologram* GetStandingSupport(int32 end) const override;
	bool IsEndHeld(int32 end) const override { return GetSnappedConnection(end) || GetPassthrough(end); }
	void ForgetSnapped(int32 end) override;
	/** Through a hole in the floor, it is joined to what comes out on the other side. */
	double GetReachOfEnd(int32 end) const override;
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
	/** Two fluids are not joined. */
	bool ValidateFluidRequirements() const;
	/** How far along the pipe it first bends too tightly; -1 for nowhere. */
	float ValidateCurvatureAndReturnFaultyPosition() const;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	TArray<UQPPipeConnectionComponent*> GetRelevantPipeConnectionsForGuidelines() const override;

	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;
	/** They face out of the pipe. */
	void UpdateConnectionComponentsFromSplineData();

	// Supports. The wall ones hold the pipe at the first pipe connection that they have.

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

	/** Its own. */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectionComponents[2];
	/** Those of other buildings. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponents[2];
	/** Holes in floors, one for each end. */
	UPROPERTY(Replicated, CustomSerialization)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildablePipeline> mUpgradedPipeline;

	UPROPERTY(EditDefaultsOnly)
	float mBendRadius = 199.f;
	/** Where it stays level. */
	UPROPERTY(EditDefaultsOnly)
	float mBendRadius2D = 199.f;
	/** Tighter bends are refused. */
	UPROPERTY(EditDefaultsOnly)
	float mMinBendRadius = 75.f;

	// How it finds its way.

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeAuto;
	/** Bends only to the sides. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeAuto2D;
	/** In one soft curve. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeNoodle;
	/** Level runs and risers. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeHorzToVert;

	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;

private:
	/** A place that a pipe starts from or ends at. The normal points into the pipe; zero for any. */
	struct FPipeEnd
	{
		FVector At(double distance) const { return Location + Normal * distance; }

		FVector Location = FVector::ZeroVector;
		FVector Normal = FVector::ZeroVector;
	};

	AQPBuildablePassthrough* GetPassthrough(int32 end) const;
	/** Where the pipe is held by the support in use, or null. */
	UQPPipeConnectionComponentBase* FindSupportConnection(int32 end) const;
	bool TrySnapToPassthrough(const FHitResult& hitResult);
	bool TrySnapToConnection(const FHitResult& hitResult);

	// Its ends (QPPipelineHologramEnds.cpp).

	/** The player has turned the end's support, which therefore stays as it is. */
	bool IsEndDirectionKept() const { return mHasScrolledEndPole || IsHologramLocked(); }
	bool IsEndTiltKept(const FHitResult& hitResult) const;
	FPipeEnd GetHoleEnd(const AQPBuildablePassthrough* hole, const FVector& direction) const;
	FPipeEnd FindStart(const FHitResult& hitResult) const;
	void RouteStub(const FHitResult& hitResult);
	void RoutePipe(const FHitResult& hitResult);
	FPipeEnd FindEndOnStand(const FPipeEnd& start, const FHitResult& hitResult) const;
	FPipeEnd FindEndOnWall(const FPipeEnd& start) const;
	FPipeEnd FindEndInHole(const FHitResult& hitResult) const;
	/** The main direction, seen from the start, in which the pipe arrives where the player aims; zero when that is too close. */
	FVector FindMainDirection(const FPipeEnd& start, const FVector& aim) const;
	/** Level, the way that a pipe comes from which has left its start in a bend. */
	FVector FindLevelNormal(const FPipeEnd& start, const FVector& end) const;
	void TurnSupportToEnd(const FPipeEnd& end);

	// The way between them, in the preview's space (QPPipelineRouting.cpp).

	/** From places in the world. */
	void RouteSelectedSplineMode(const FPipeEnd& start, const FPipeEnd& end, bool isAutomatic = false);
	void AutoRouteSpline(const FPipeEnd& start, const FPipeEnd& end);
	void Auto2DRouteSpline(const FPipeEnd& start, const FPipeEnd& end);
	void AutoRouteNoodleSpline(const FPipeEnd& start, const FPipeEnd& end);
	void HorizontalAndVerticalRouteSplineNew(const FPipeEnd& start, const FPipeEnd& end);
	/** How far it goes straight on from an end before it bends. */
	float GetEndClearance(int32 end, float withoutConnection, float least) const;
	/** Tighter where the ends are close to each other. */
	float GetBendRadius(double distance) const;

	/** An option of the player at this machine: the end keeps the tilt that was chosen for it. */
	static bool sPreserveEndPoleVerticalAngle;
	float mMeshLength = 0.f;
	bool mHasScrolledEndPole = false;
	/** To which side of its hole the pipe starts. */
	FVector mPassthroughSnapDirection = FVector::UpVector;
};
