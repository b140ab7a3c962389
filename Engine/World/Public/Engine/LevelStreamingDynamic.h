#pragma once

#include "Engine/LevelStreaming.h"
#include "LevelStreamingDynamic.generated.h"

/** A level that code loads and unloads. */
UCLASS()
class ENGINE_API ULevelStreamingDynamic : public ULevelStreaming
{
	GENERATED_BODY()
};
