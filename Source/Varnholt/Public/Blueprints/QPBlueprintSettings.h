#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPBlueprintSettings.generated.h"

class UQPRecipe;

/** Classes and icons from the game content that blueprints need */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPBlueprintSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPBlueprintSettings* Get() { return GetDefault<UQPBlueprintSettings>(); }

	/** Recipe that the build gun uses for every blueprint */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPRecipe> mBlueprintRecipeClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPRecipe> mBlueprintDesignerRecipeClass;
	/** Icon of the default category, which contains all blueprints that players have not assigned to another one */
	UPROPERTY(EditAnywhere, Config)
	int32 mUndefinedCategoryIconID = INDEX_NONE;
};
