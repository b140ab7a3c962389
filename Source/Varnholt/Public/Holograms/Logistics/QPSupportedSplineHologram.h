#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "Engine/HitResult.h"
#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPSupportedSplineHologram.generated.h"

class AQPSupportHologram;
class UQPConnectionComponent;
class UQPRecipe;

/**
 * Base class for the previews of belts and pipes. Each end is either snapped to a connection, or rests on a support that is built together
 * with the belt or pipe.
 *
 * Only the supports of the end that is being placed follow the aim. The belt or pipe then follows the supports. The supports are children
 * of this preview, and all of them are disabled except the one in use. In arrays, index 0 is the start and index 1 the end.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSupportedSplineHologram : public AQPSplineHologram
{
	GENERATED_BODY()
public:
	AQPSupportedSplineHologram();

	void BeginPlay() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	/** Moves a support to the location at which the player aims. This support holds the end that is being placed. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	bool CanTakeNextBuildStep() const override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	AQPHologram* GetNudgeHologramTarget() override;
	void PostConstructMessageDeserialization() override;

	bool IsConnectionSnapped(bool lastConnection) const override;
	/** Returns the connection to which the end is snapped, or null. */
	virtual UQPConnectionComponent* GetSnappedConnection(int32 end) const { return nullptr; }
	/** Returns true if nothing holds the end, for example because the building there was dismantled. */
	bool IsEndLoose(int32 end) const { return !FindSupport(end) && !IsEndHeld(end); }
	float GetMaxLength() const override { return mMaxSplineLength; }
	/** Returns the sum of the straight distances between the points. The result does not include the additional length of bends. */
	float GetChordLength() const;
	virtual float GetMinChordLength() const { return 0.f; }
	/** Returns roughly how much longer the distance between the ends must be, in cm. 0 if long enough or unknown. */
	virtual double FindMissingRoom() const { return 0.; }

protected:
	using FSupports = TArray<AQPBuildableHologram*, TInlineAllocator<3>>;

	/** Returns the valid supports for this end of the belt or pipe, in order of preference. */
	virtual FSupports GetSupports(int32 end) const { return {}; }
	/** Returns the support that stands on the floor and has an adjustable height, or null. */
	virtual AQPSupportHologram* GetStandingSupport(int32 end) const { return nullptr; }
	/** Returns the support that currently holds this end, or null. */
	AQPBuildableHologram* FindSupport(int32 end) const;
	/** Returns where the player aims, or has aimed before the preview was locked. Called once in each frame, before the route is found. */
	const FHitResult& UpdateAim(const FHitResult& hitResult);
	/** Returns the location toward which the belt or pipe leaves its start. */
	FVector FindGoal(const FHitResult& hitResult) const;
	bool IsPlacingStart() const { return mBuildStep < ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding; }
	int32 GetActiveEnd() const { return IsPlacingStart() ? 0 : 1; }
	/** Returns true while the player chooses a location, false while the player only adjusts the height of a support. */
	bool IsChoosingPlace() const
	{
		return mBuildStep == ESplineHologramBuildStep::SHBS_FindStart ||
			   mBuildStep == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	}
	/** Spawns the preview of a support. Null without a recipe. If mustBeKnown is true, also null while the recipe is not available. */
	AQPBuildableHologram* SpawnSupport(const TCHAR* name, int32 end, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner,
		const FVector& spawnLocation, bool mustBeKnown = true);
	/** Applies the snap settings of this preview to the support. */
	void HandOnSnapping(AQPHologram* support) const;
	/** Snaps the support to the building at which the player aims. Returns false if this is not possible. */
	bool TrySnapSupport(AQPBuildableHologram* support, const FHitResult& hitResult);

	/** Returns true if the end needs no support, for example because it is snapped to a connection. */
	virtual bool IsEndHeld(int32 end) const { return GetSnappedConnection(end) != nullptr; }
	virtual void ForgetSnapped(int32 end) {}
	/** Returns the maximum allowed distance between the end and its connection. Used to check connections that a client has sent. */
	virtual double GetReachOfEnd(int32 end) const { return 100; }
	/** Snaps to lines that other players have built or replaced at the ends. Returns false if a line is in the way or gone. */
	virtual bool TakeNewPartners() { return true; }
	/** Returns true if the connection at the end is gone, or was taken by another building. */
	virtual bool IsEndLost(int32 end) const { return false; }
	template <typename ConnectionType>
	static bool IsPartnerLost(const ConnectionType* partner)
	{
		return partner &&
			   (!IsValid(partner) || !IQPDismantleInterface::IsStillThere(partner->GetOwner()) || partner->IsConnected());
	}
	/** Returns the preview's own connection at this end of the spline. */
	virtual USceneComponent* GetEndComponent(int32 end) const { return nullptr; }

	virtual void OnStartPlaced() {}
	/** Called when the player has to choose another location for the end. */
	virtual void ResetEndSupport() {}

	// Replacing an existing belt or pipe (`line`)

	virtual bool CanTakePlaceOf(const AActor* line) const { return false; }
	virtual void SetUpgradedLine(AActor* line) {}
	/** Copies the shape and the location of the existing belt or pipe. */
	virtual void TakeShapeOf(const AActor* line) {}
	/** Snaps to everything to which the existing belt or pipe is connected. */
	virtual void TakeConnectionsOf(const AActor* line) {}

	/**
	 * Adds a disqualifier if an end has neither a connection nor a support.
	 * @param startIsMissing   disqualifier while the player places the start. Later, UQPCDInvalidPlacement is used
	 */
	void CheckEnds(TSubclassOf<UQPConstructDisqualifier> startIsMissing);
	void CheckValidPlacement() override;
	/** Does nothing, because belts and pipes need no ground. */
	void CheckValidFloor() override {}
	void CheckBlueprintCommingling() override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;

	UPROPERTY(EditDefaultsOnly)
	float mMaxSplineLength = 5600.1f;

private:
	FHitResult mLastAim;
};
