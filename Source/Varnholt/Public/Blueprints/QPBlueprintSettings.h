#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPBlueprintSettings.generated.h"

class UQPRecipe;

/** What of the content stands for blueprints. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPBlueprintSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPBlueprintSettings* Get() { return GetDefault<UQPBlueprintSettings>(); }

	/** The build gun's recipe for all blueprints. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPRecipe> mBlueprintRecipeClass;
	/** The recipe of the room in which they are drawn. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPRecipe> mBlueprintDesignerRecipeClass;
	/** Of the category that holds what has no place of its own. */
	UPROPERTY(EditAnywhere, Config)
	int32 mUndefinedCategoryIconID = INDEX_NONE;
};
