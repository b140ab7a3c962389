#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPMigratedActorsList.generated.h"

/** A placed actor that a designer moved from one level to another. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FMigratedActorFromTo
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString FromLevel;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString ToLevel;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString ActorName;
};

/** Actors that designers have moved to another level. Stored in a class default object. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMigratedActorsList : public UObject
{
	GENERATED_BODY()
public:
	/** Returns false if an argument is empty, or the actor is already listed. */
	UFUNCTION(BlueprintCallable)
	static bool AddMigratedActor(
		TSubclassOf<UQPMigratedActorsList> inClass, const FString& fromLevel, const FString& toLevel, const FString& actorName);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMigratedActorFromTo> mMigratedActorData;
};
