#pragma once

#include "Framework/QPSubsystem.h"
#include "QPRecipeManager.generated.h"

/** Knows all recipes, and which of them the players may use. */
UCLASS()
class VARNHOLT_API AQPRecipeManager : public AQPSubsystem
{
	GENERATED_BODY()
};
