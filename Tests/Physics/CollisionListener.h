#pragma once

#include "Components/PrimitiveComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "CollisionListener.generated.h"

/** Records the collision events of components, such as "begin Pawn 3 swept". */
UCLASS()
class UCollisionListener : public UObject
{
	GENERATED_BODY()

public:
	void ListenTo(UPrimitiveComponent* component);
	/** Returns the events since the last call, separated by commas. */
	FString Take();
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
	/** Number of overlaps that have begun and not ended. */
	int32 NumOpen = 0;

private:
	TArray<FString> Events;
};
