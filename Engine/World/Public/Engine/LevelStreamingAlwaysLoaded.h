#pragma once

#include "Engine/LevelStreaming.h"
#include "LevelStreamingAlwaysLoaded.generated.h"

/** A level that is loaded as long as its world exists. */
UCLASS()
class ENGINE_API ULevelStreamingAlwaysLoaded : public ULevelStreaming
{
	GENERATED_BODY()

public:
	bool ShouldBeLoaded() const override { return true; }
	bool ShouldBeVisible() const override { return true; }
	bool ShouldBeAlwaysLoaded() const override { return true; }
};
