#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "JsonTypes.generated.h"

UENUM()
enum class EJsonMood : uint8
{
	Calm,
	Angry
};

USTRUCT()
struct FJsonPlace
{
	GENERATED_BODY()

	UPROPERTY()
	double X = 0;
	UPROPERTY()
	FString Label;
};

/** Has a member of each type that is converted to and from JSON. */
USTRUCT()
struct FJsonReport
{
	GENERATED_BODY()

	UPROPERTY()
	FString PlayerID;
	UPROPERTY()
	int32 Count = 5;
	UPROPERTY()
	uint8 Small = 0;
	UPROPERTY()
	bool bDone = false;
	UPROPERTY()
	float Share = 0.f;
	UPROPERTY()
	EJsonMood Mood = EJsonMood::Calm;
	UPROPERTY()
	FName Kind;
	UPROPERTY()
	TArray<FString> UnknownLevels;
	UPROPERTY()
	TSet<FName> UnknownClasses;
	UPROPERTY()
	TMap<FString, int32> Amounts;
	UPROPERTY()
	TArray<FJsonPlace> Places;
	UPROPERTY()
	TObjectPtr<UObject> Owner;
};
