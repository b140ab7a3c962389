#pragma once

// What a character's owning client and the server tell each other about its moves.

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/StructTraits.h"
#include "UObject/WeakObjectPtr.h"
#include "CharacterMove.generated.h"

class UPackageMap;
class UPrimitiveComponent;

/** Where a character is: relative to what it stands on if that can move, for it is never in the same place on both sides. */
USTRUCT()
struct FCharacterPlace
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	bool bIsRelative = false;
	/** Null on the way if the receiver does not know it, or not yet. */
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Base;
};

/** One step of the owning client, as it travels. */
USTRUCT()
struct FCharacterMove
{
	GENERATED_BODY()

	/** Small: one message tells many of them. */
	ENGINE_API bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Client time at the end of the step. */
	UPROPERTY()
	double TimeStamp = 0;
	UPROPERTY()
	float DeltaTime = 0.f;
	UPROPERTY()
	uint8 Flags = 0;
	/** Where it ended, for the server to compare. Only the last one of a message has a place. */
	UPROPERTY()
	uint8 MovementMode = 0;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	UPROPERTY()
	FRotator ControlRotation = FRotator::ZeroRotator;
	UPROPERTY()
	FCharacterPlace Place;
};

template <>
struct TStructOpsTypeTraits<FCharacterMove> : TStructOpsTypeTraitsBase2<FCharacterMove>
{
	enum
	{
		WithNetSerializer = true
	};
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
	FCharacterPlace Place;
};
