#pragma once

// Messages about a character's moves between the owning client and the server.

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/StructTraits.h"
#include "UObject/WeakObjectPtr.h"
#include "CharacterMove.generated.h"

class UPackageMap;
class UPrimitiveComponent;

/** Location of a character. Relative to a movable base, because the base's location differs between server and client. */
USTRUCT()
struct FCharacterPlace
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	bool bIsRelative = false;
	/** Component on which the character stands. Null if this component does not exist on the receiving computer. */
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Base;
};

/** One movement step of the owning client, in the form in which it is sent to the server. */
USTRUCT()
struct FCharacterMove
{
	GENERATED_BODY()

	/** Uses a compact format, because one message contains many moves. */
	ENGINE_API bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Client time at the end of the move, in seconds. */
	UPROPERTY()
	double TimeStamp = 0;
	UPROPERTY()
	float DeltaTime = 0.f;
	UPROPERTY()
	uint8 Flags = 0;
	/** Movement mode after the step. The server compares it with its own mode. */
	UPROPERTY()
	uint8 MovementMode = 0;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	UPROPERTY()
	FRotator ControlRotation = FRotator::ZeroRotator;
	/** Location after the move. Only set in the last move of a message. */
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

/** State that the server has computed for a character. TimeStamp is the client time of this state. */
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
