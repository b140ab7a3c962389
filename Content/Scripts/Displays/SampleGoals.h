#pragma once

#include "CoreMinimal.h"
#include "Engine/DataAsset.h"
#include "Templates/SubclassOf.h"
#include "SampleGoals.generated.h"

class AQPBuildable;
class UQPGamePhase;
class UQPItemDescriptor;
class UQPSchematic;

/** One thing that the screen proposes while players work for a phase. It is done once all is there that it asks for. */
USTRUCT()
struct FSampleGoal
{
	GENERATED_BODY()

	/** What players work for. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPGamePhase> Phase;
	UPROPERTY(EditDefaultsOnly)
	FText Objective;
	UPROPERTY(EditDefaultsOnly)
	FText Hint;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> Schematic;
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<AQPBuildable>, int32> Buildings;
	/** Some machine makes it out of what belts and pipes bring, and not only hands. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> Product;
};

/** The way through the phases, for those who want to be led: of each, the screen shows the first goal that is not done. */
UCLASS()
class SAMPLESCRIPTS_API USampleGoals : public UDataAsset
{
	GENERATED_BODY()
public:
	/** Null when all of them are done. */
	const FSampleGoal* FindNext(const UWorld& world, const UQPGamePhase& phase) const;

private:
	/** In their order. One that nothing ends lasts as long as its phase. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FSampleGoal> Goals;
};
