#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPPlayerStateTypes.generated.h"

class UQPCategory;
class UQPFactoryCustomizationDescriptor_Material;

// Types of the members of AQPPlayerState

/** Permissions of a single player, for example to fly. */
USTRUCT(BlueprintType)
struct FPlayerRules
{
	GENERATED_BODY()

	bool operator==(const FPlayerRules& other) const = default;

	/** True once the rules were copied from those of the world. From then on they belong to the player. */
	UPROPERTY(SaveGame)
	bool HasInitialized = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool NoBuildCost = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool FlightMode = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool GodMode = false;
};

/** Settings for the display of the todo and shopping lists. */
USTRUCT(BlueprintType)
struct FShoppingListSettings
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool PublicTodoListVisibilty = false;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool PrivateTodoListVisibilty = false;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool RecipeListVisibilty = false;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	float Size = 0.f;
};

/** The player's preferred material for buildings of one category. */
USTRUCT(BlueprintType)
struct FSubCategoryMaterialDefault
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPCategory> Category;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> MaterialDesc;
};
