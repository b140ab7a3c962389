#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "Blueprint.generated.h"

/** The asset behind a content class: what the asset registry lists. The class itself has the same name with "_C" behind it. */
UCLASS()
class ENGINE_API UBlueprint : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TSubclassOf<UObject> GeneratedClass;
};
