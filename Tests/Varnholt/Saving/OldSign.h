#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "OldSign.generated.h"

/** A sign as in older saves, with a direct reference to the class of its layout. */
UCLASS()
class UOldSign : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	TSubclassOf<UObject> mActivePrefabLayout;
};
