#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "ReplicatedState.generated.h"

class AActor;
class USceneComponent;

/** Location and movement of an actor, as they are replicated. The values are not rounded. */
USTRUCT()
struct FRepMovement
{
	GENERATED_BODY()

	UPROPERTY()
	FVector LinearVelocity = FVector::ZeroVector;
	UPROPERTY()
	FVector AngularVelocity = FVector::ZeroVector;
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	FRotator Rotation = FRotator::ZeroRotator;
	UPROPERTY()
	uint8 bSimulatedPhysicSleep : 1 = false;
	UPROPERTY()
	uint8 bRepPhysics : 1 = false;
};

/** Attachment of an actor's root component, as it is replicated. */
USTRUCT()
struct FRepAttachment
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AActor> AttachParent;
	UPROPERTY()
	TObjectPtr<USceneComponent> AttachComponent;
	UPROPERTY()
	FVector LocationOffset = FVector::ZeroVector;
	UPROPERTY()
	FVector RelativeScale3D = FVector::OneVector;
	UPROPERTY()
	FRotator RotationOffset = FRotator::ZeroRotator;
	UPROPERTY()
	FName AttachSocket;
};
