#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPSupportedSplineHologram.generated.h"

class AQPSupportHologram;
class UQPConnectionComponent;
class UQPRecipe;

/**
 * What the previews of belts and pipes share: each end is joined to what stands there, or rests on a support that is built along.
 *
 * The line itself does not follow the aim; the supports of the end that is being placed do. They are children, all disabled but the one
 * in use. Index 0 is always the start, 1 the end.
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
	/** Places the support. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	bool CanTakeNextBuildStep() const override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	AQPHologram* GetNudgeHologramTarget() override;
	void PostConstructMessageDeserialization() override;

	bool IsConnectionSnapped(bool lastConnection) const override;
	/** What an end is joined to, or null. */
	virtual UQPConnectionComponent* GetSnappedConnection(int32 end) const { return nullptr; }
	float GetMaxLength() const override { return mMaxSplineLength; }
	/** From point to point, without the bends. */
	float GetChordLength() const;
	/** Lines that are shorter from point to point are refused. */
	virtual float GetMinChordLength() const { return 0.f; }
	/** How much farther apart its ends would have to be for its bends, about. 0 where that is no cure, or nobody knows. */
	virtual double FindMissingRoom() const { return 0.; }

protected:
	using FSupports = TArray<AQPBuildableHologram*, TInlineAllocator<3>>;

	/** Those that may hold an end, the most wanted first. Only living ones. */
	virtual FSupports GetSupports(int32 end) const { return {}; }
	/** The one of them that stands on the floor and has a height. */
	virtual AQPSupportHologram* GetStandingSupport(int32 end) const { return nullptr; }
	/** The one in use, or null. */
	AQPBuildableHologram* FindSupport(int32 end) const;
	bool IsPlacingStart() const { return mBuildStep < ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding; }
	/** The one that is being placed. */
	int32 GetActiveEnd() const { return IsPlacingStart() ? 0 : 1; }
	/** Not only the height of its support. */
	bool IsChoosingPlace() const
	{
		return mBuildStep == ESplineHologramBuildStep::SHBS_FindStart ||
			   mBuildStep == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	}
	/** Null without a recipe, and for those that players have to know first, but do not. */
	AQPBuildableHologram* SpawnSupport(const TCHAR* name, int32 end, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner,
		const FVector& spawnLocation, bool mustBeKnown = true);
	/** It snaps as the line would. */
	void HandOnSnapping(AQPHologram* support) const;
	/** Lets a support take the end, if it finds a hold there. */
	bool TrySnapSupport(AQPBuildableHologram* support, const FHitResult& hitResult);

	/** Nothing else has to hold that end. */
	virtual bool IsEndHeld(int32 end) const { return GetSnappedConnection(end) != nullptr; }
	virtual void ForgetSnapped(int32 end) {}
	/** How far away from an end the connection that it is joined to may be. */
	virtual double GetReachOfEnd(int32 end) const { return 100; }
	/** It was joined to something that is gone, or that others took. */
	virtual bool IsEndLost(int32 end) const { return false; }
	template <typename ConnectionType>
	static bool IsPartnerLost(const ConnectionType* partner)
	{
		return partner && (!IsValid(partner) || partner->IsConnected());
	}
	/** Its own, at the ends of the curve. */
	virtual USceneComponent* GetEndComponent(int32 end) const { return nullptr; }

	/** The start stands. */
	virtual void OnStartPlaced() {}
	/** The player tries another place for the end. */
	virtual void ResetEndSupport() {}

	// Another line whose place it takes.

	virtual bool CanTakePlaceOf(const AActor* line) const { return false; }
	virtual void SetUpgradedLine(AActor* line) {}
	/** Lies where that one does. */
	virtual void TakeShapeOf(const AActor* line) {}
	/** Will be joined to all that the other is joined to. */
	virtual void TakeConnectionsOf(const AActor* line) {}

	/** Both have to be held by something, unless the second one is still to come. */
	void CheckEnds(TSubclassOf<UQPConstructDisqualifier> startIsMissing);
	/** Nothing needs to be below a line. */
	void CheckValidFloor() override {}
	void CheckBlueprintCommingling() override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;

	UPROPERTY(EditDefaultsOnly)
	float mMaxSplineLength = 5600.1f;
};
