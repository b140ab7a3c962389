#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "Blueprint.generated.h"

/** Asset that the registry lists for a content class. The class itself has the same name with "_C" appended. */
UCLASS()
class ENGINE_API UBlueprint : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TSubclassOf<UObject> GeneratedClass;
};
