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

/** Where designers note what they moved. Content derives from it; the list of a class stands in its default object. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMigratedActorsList : public UObject
{
	GENERATED_BODY()
public:
	/** False when something is missing, or that actor is in the list already. */
	UFUNCTION(BlueprintCallable)
	static bool AddMigratedActor(
		TSubclassOf<UQPMigratedActorsList> inClass, const FString& fromLevel, const FString& toLevel, const FString& actorName);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FMigratedActorFromTo> mMigratedActorData;
};
