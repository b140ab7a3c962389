#pragma once

#include "Components/BoxComponent.h"
#include "QPLadderComponent.generated.h"

/**
 * The space in front of a ladder. Its forward axis points from the climber to the rungs.
 *
 * Players who are in it hold it in reach, and their movement decides whether they climb: so it happens in the same step on all
 * machines.
 */
UCLASS()
class VARNHOLT_API UQPLadderComponent : public UBoxComponent
{
	GENERATED_BODY()
public:
	void OnRegister() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	const FVector& GetCachedUpVector() const { return mCachedUpVector; }
	const FVector& GetCachedForwardVector() const { return mCachedForwardVector; }
	/** Radians. */
	float GetClimbableLookAngle() const { return FMath::DegreesToRadians(mClimbableLookAngle); }
	float GetEndClimbingLookAngle() const { return FMath::DegreesToRadians(mEndClimbingLookAngle); }
	bool IsAboveTop(const FVector& location) const;

private:
	UFUNCTION()
	void BeginPotentialClimberOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor,
		UPrimitiveComponent* otherComp, int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult);
	UFUNCTION()
	void EndPotentialClimberOverlap(
		UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComp, int32 otherBodyIndex);

	/** How far off the ladder one may look to climb on, in degrees, and how far to stay on it. */
	UPROPERTY(EditAnywhere)
	float mClimbableLookAngle = 20.f;
	UPROPERTY(EditAnywhere)
	float mEndClimbingLookAngle = 70.f;
	/** Since the component was registered. */
	FVector mCachedUpVector = FVector::UpVector;
	FVector mCachedForwardVector = FVector::ForwardVector;
};
