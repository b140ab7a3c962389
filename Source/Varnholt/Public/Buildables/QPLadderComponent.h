#pragma once

#include "Components/BoxComponent.h"
#include "QPLadderComponent.generated.h"

/**
 * Box in front of a ladder. Its forward axis points from the climber to the rungs.
 *
 * Players in the box can reach the ladder. Their movement component decides whether they climb, so that they begin in the same movement
 * step on the client and the server.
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
	/** In radians */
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

	/** Maximum angle between the player's view and the ladder for starting to climb, in degrees */
	UPROPERTY(EditAnywhere)
	float mClimbableLookAngle = 20.f;
	/** Maximum angle between the player's view and the ladder for continuing to climb, in degrees */
	UPROPERTY(EditAnywhere)
	float mEndClimbingLookAngle = 70.f;
	/** Cached when the component is registered */
	FVector mCachedUpVector = FVector::UpVector;
	FVector mCachedForwardVector = FVector::ForwardVector;
};
