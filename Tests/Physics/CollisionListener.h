#pragma once

#include "Components/PrimitiveComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "CollisionListener.generated.h"

/** Writes down what components tell: "begin Pawn 3 swept". */
UCLASS()
class UCollisionListener : public UObject
{
	GENERATED_BODY()

public:
	void ListenTo(UPrimitiveComponent* component);
	/** What came since the last question, separated by commas. */
	FString Take();
	/** Called in the middle of a beginning. */
	TFunction<void()> OnBegin;

	UFUNCTION()
	void HandleBegin(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent,
		int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult);
	UFUNCTION()
	void HandleEnd(
		UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent, int32 otherBodyIndex);
	UFUNCTION()
	void HandleVolume(APhysicsVolume* newVolume);

	FVector LastImpact;
	/** How many have begun and not ended. */
	int32 NumOpen = 0;

private:
	TArray<FString> Events;
};
