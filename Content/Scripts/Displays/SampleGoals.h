#pragma once

#include "CoreMinimal.h"
#include "Engine/DataAsset.h"
#include "Templates/SubclassOf.h"
#include "SampleGoals.generated.h"

class AQPBuildable;
class UQPGamePhase;
class UQPItemDescriptor;
class UQPSchematic;

/** A goal that the screen suggests during a game phase. It is reached when all of its conditions are met. */
USTRUCT()
struct FSampleGoal
{
	GENERATED_BODY()

	/** Phase in which the goal is suggested. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPGamePhase> Phase;
	UPROPERTY(EditDefaultsOnly)
	FText Objective;
	UPROPERTY(EditDefaultsOnly)
	TArray<FText> Hints;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> Schematic;
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<AQPBuildable>, int32> Buildings;
	/** Item that a machine with a power line has to make with ingredients from belts and pipes. Making it by hand does not count. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> Product;
};

/** Suggested goals for all phases. The screen shows the first one of the current phase that is not reached yet. */
UCLASS()
class SAMPLESCRIPTS_API USampleGoals : public UDataAsset
{
	GENERATED_BODY()
public:
	/** Returns null if all goals of the phase are reached. */
	const FSampleGoal* FindNext(const UWorld& world, const UQPGamePhase& phase) const;

private:
	/** In the order in which they are suggested. A goal without conditions stays until its phase ends. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FSampleGoal> Goals;
};
