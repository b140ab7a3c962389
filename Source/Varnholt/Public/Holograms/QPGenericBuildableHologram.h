#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPGenericBuildableHologram.generated.h"

class AQPBuildableBeam;
class AQPBuildablePillar;

/** How something sits on beams. */
UENUM(BlueprintType)
enum class EBeamSnappingMode : uint8
{
	BSM_None,
	BSM_Center,
	/** Only on the two upright faces. */
	BSM_KeepUpright,
	BSM_AllSides
};

/** How something sits on pillars. */
UENUM(BlueprintType)
enum class EPillarSnappingMode : uint8
{
	PSM_None,
	PSM_KeepUpright,
	PSM_Underneath,
	PSM_AllSides
};

/** The preview of what is mounted on walls, foundations, beams and pillars. Content says on which of them, and how. */
UCLASS()
class VARNHOLT_API AQPGenericBuildableHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPGenericBuildableHologram();

	void BeginPlay() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;
	void UpdateRotationValuesFromTransform() override;
	/** On a wall: up and down, and along it. */
	ENudgeFailReason NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult) override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;

	/** The player can turn it about the snap axis, also where it hangs on something upright. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsWallRotationAllowed = true;
	/** By 10 degrees, while snapping to guidelines. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowGranularRotation = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationFloor = true;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationCeiling = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToFoundationSide = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToWalls = false;
	/** Those that lean. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanSnapToAngularWalls = true;
	UPROPERTY(EditDefaultsOnly)
	EBeamSnappingMode mBeamSnappingMode = EBeamSnappingMode::BSM_None;
	UPROPERTY(EditDefaultsOnly)
	EPillarSnappingMode mPillarSnappingMode = EPillarSnappingMode::PSM_None;
	/** Degrees, while snapped to a building. */
	UPROPERTY(EditDefaultsOnly)
	int32 mRotationStep = 0;
	UPROPERTY(EditDefaultsOnly)
	FVector mWallSnapOffset = FVector::ZeroVector;
	/** The one that points out of what it is mounted on. */
	UPROPERTY(EditDefaultsOnly)
	TEnumAsByte<EAxis::Type> mSnapAxis = EAxis::Z;
	/** How deep it sinks into it. */
	UPROPERTY(EditDefaultsOnly)
	float mFoundationSnappingInset = 0.f;

private:
	// False: it does not snap there. Else the place is filled in.

	bool SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedFoundation(
		AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedBeam(AQPBuildableBeam* beam, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedPillar(
		AQPBuildablePillar* pillar, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	/** By the player, about its own snap axis. */
	FQuat TurnAboutSnapAxis(const FQuat& rotation, double degrees) const;
};
