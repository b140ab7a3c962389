#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "Blueprint.generated.h"

/** Asset that represents a content class in the asset registry. The class itself has the same name with "_C" at the end. */
UCLASS()
class ENGINE_API UBlueprint : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TSubclassOf<UObject> GeneratedClass;
};
