#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "ReplicatedState.generated.h"

class AActor;
class USceneComponent;

/** Where an actor is and how it moves, as it travels. Values go whole. */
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

/** What an actor's root hangs on, as it travels. */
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
