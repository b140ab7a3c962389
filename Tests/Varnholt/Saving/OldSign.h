#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "OldSign.generated.h"

/** A sign as older saves have it: with the class of its layout itself. */
UCLASS()
class UOldSign : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	TSubclassOf<UObject> mActivePrefabLayout;
};
