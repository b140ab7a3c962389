#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPResearchTree.generated.h"

UENUM(BlueprintType)
enum class EResearchTreeStatus : uint8
{
	ERTS_Locked,
	ERTS_Unlocked,
	ERTS_StartedResearch,
	ERTS_FinishedAllResearch,
};

/** What can be researched about one subject. Content declares a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPResearchTree : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static EResearchTreeStatus GetResearchTreeStatus(TSubclassOf<UQPResearchTree> tree, UObject* worldContext);
};
