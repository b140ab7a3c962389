#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPFloodlightHologram.generated.h"

UENUM(BlueprintType)
enum class EFloodlightHologramMountingType : uint8
{
	FHMT_Ground,
	FHMT_Wall
};

UENUM(BlueprintType)
enum class EFloodlightHologramBuildStep : uint8
{
	FHBS_PlacementAndRotation,
	/** The floodlight is placed, and the player tilts the lamp by scrolling. */
	FHBS_AdjustAngle
};

/** Preview of a floodlight on the ground or on a wall. It is placed first and tilted in a second step. */
UCLASS()
class VARNHOLT_API AQPFloodlightHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPFloodlightHologram() { mUseGradualFoundationRotations = true; }
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	int32 GetRotationStep() const override;
	ENudgeFailReason NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult) override;

protected:
	bool ScrollPart(int32 degrees) override;
	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	UFUNCTION()
	void OnRep_FixtureAngle();

	UPROPERTY(EditDefaultsOnly)
	EFloodlightHologramMountingType mMountingType = EFloodlightHologramMountingType::FHMT_Ground;
	/** Angle by which the lamp is tilted, in degrees. */
	UPROPERTY(ReplicatedUsing = OnRep_FixtureAngle, CustomSerialization)
	int32 mFixtureAngle = 0;

private:
	bool IsOnWall() const { return mMountingType == EFloodlightHologramMountingType::FHMT_Wall; }
	bool IsTilting() const { return mBuildStep == EFloodlightHologramBuildStep::FHBS_AdjustAngle; }
	bool SnapToAimedWall(const FHitResult& hitResult);

	EFloodlightHologramBuildStep mBuildStep = EFloodlightHologramBuildStep::FHBS_PlacementAndRotation;
};
