#pragma once

#include "UObject/Object.h"
#include "AssetUserData.generated.h"

/** Data that the game attaches to an engine asset, for example the items that a bush gives when it is picked. */
UCLASS(Abstract, DefaultToInstanced, EditInlineNew)
class ENGINE_API UAssetUserData : public UObject
{
	GENERATED_BODY()
};
