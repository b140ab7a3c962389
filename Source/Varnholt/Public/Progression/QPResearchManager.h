#pragma once

#include "Framework/QPSubsystem.h"
#include "Progression/QPResearchTree.h"
#include "QPResearchManager.generated.h"

class UQPSchematic;

UENUM(BlueprintType)
enum class EResearchState : uint8
{
	ERS_NotResearching,
	ERS_Researching,
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchStartedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchCompletedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchStateChangedDelegate, EResearchState, researchState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchResultsClaimedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchTreeUnlockedDelegate, TSubclassOf<UQPResearchTree>, researchTree);

/** Runs the research that players start. */
UCLASS()
class VARNHOLT_API AQPResearchManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPResearchManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPResearchManager* Get(const UObject* worldContext);

	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FResearchStartedDelegate ResearchStartedDelegate;
	/** On every machine, as the next ones. */
	UPROPERTY(BlueprintAssignable)
	FResearchCompletedDelegate ResearchCompletedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchStateChangedDelegate ResearchStateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchResultsClaimedDelegate ResearchResultsClaimedDelegate;
	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FResearchTreeUnlockedDelegate ResearchTreeUnlockedDelegate;
};
