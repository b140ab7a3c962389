#pragma once

#include "UObject/Object.h"
#include "AssetUserData.generated.h"

/** Something that the game hangs on an engine asset, such as what a bush gives to whoever picks it. */
UCLASS(Abstract, DefaultToInstanced, EditInlineNew)
class ENGINE_API UAssetUserData : public UObject
{
	GENERATED_BODY()
};
