#pragma once

#include "BuildGun/QPBuildGunStateBuild.h"
#include "SampleBuildState.generated.h"

/**
 * Build state that tells players why a preview cannot be moved.
 *
 * Also remembers what the last click did, because nothing on the screen shows that.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleBuildState : public UQPBuildGunStateBuild
{
	GENERATED_BODY()
public:
	void BeginState_Implementation() override;
	void SecondaryFire_Implementation() override;
	void Client_OnBuildableFailedConstruction_Implementation(FNetConstructionID netConstructionID) override;
	void OnZoopUpdated_Implementation(float currentZoop, float maxZoop, const FVector& zoopLocation) override;

	void OnClick(bool isFinished);
	/** Returns true if the preview is placed and needs another click. */
	bool IsHalfDone() const { return Begun.IsValid() && Begun == GetHologram(); }
	/** Returns true if the last click has built the same thing, and the player has not moved or looked elsewhere since then. */
	bool HasJustBuilt() const;
	/** Returns the place where the last track that was built ends. */
	FVector GetEndOfTrack() const { return EndOfTrack; }
	/** Returns how many pieces the previewed row or stack has in addition to the first one. */
	int32 GetRowLength() const { return RowLength; }
	/** Returns the place of the last piece in the row. */
	FVector GetEndOfRow() const { return EndOfRow; }

private:
	UFUNCTION()
	void TellWhyItStays(AQPHologram* hologram, ENudgeFailReason reason);

	TWeakObjectPtr<const AQPHologram> Begun;
	/** Recipe that the last click has built. Null after other clicks. */
	TSubclassOf<UQPRecipe> Built;
	/** Number of clicks there that the server has not refused. It refuses the second one if players click twice on a slow connection. */
	int32 NumBuilt = 0;
	/** Place of the player's eyes during the last click. */
	FVector Eyes;
	/** Direction in which the player looked during the last click. */
	FRotator View;
	FVector EndOfTrack = FVector::ZeroVector;
	int32 RowLength = 0;
	FVector EndOfRow = FVector::ZeroVector;
};
