#pragma once

// What a character's owning client and the server tell each other about its moves.

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "CharacterMove.generated.h"

class UPrimitiveComponent;

/** One step of the owning client, as it travels. */
USTRUCT()
struct FCharacterMove
{
	GENERATED_BODY()

	/** Client time at the end of the step. */
	UPROPERTY()
	double TimeStamp = 0;
	UPROPERTY()
	float DeltaTime = 0.f;
	UPROPERTY()
	uint8 Flags = 0;
	/** Mode and place where it ended, for the server to compare. */
	UPROPERTY()
	uint8 MovementMode = 0;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	UPROPERTY()
	FRotator ControlRotation = FRotator::ZeroRotator;
	/** Relative to the base, if there is one that moves. */
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> MovementBase;
};

/** Where the server had the character at a time of the client's. */
USTRUCT()
struct FCharacterMoveCorrection
{
	GENERATED_BODY()

	UPROPERTY()
	double TimeStamp = 0;
	UPROPERTY()
	uint8 MovementMode = 0;
	UPROPERTY()
	FVector Velocity = FVector::ZeroVector;
	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	TObjectPtr<UPrimitiveComponent> MovementBase;
};
