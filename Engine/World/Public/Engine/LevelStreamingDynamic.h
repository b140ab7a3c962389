#pragma once

#include "Engine/LevelStreaming.h"
#include "LevelStreamingDynamic.generated.h"

/** A level that code brings in and takes out. */
UCLASS()
class ENGINE_API ULevelStreamingDynamic : public ULevelStreaming
{
	GENERATED_BODY()
};
