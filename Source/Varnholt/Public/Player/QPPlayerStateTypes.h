#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPPlayerStateTypes.generated.h"

class UQPCategory;
class UQPFactoryCustomizationDescriptor_Material;

// What a player state consists of.

/** What one player may do that others may not. */
USTRUCT(BlueprintType)
struct FPlayerRules
{
	GENERATED_BODY()

	bool operator==(const FPlayerRules& other) const = default;

	/** They were taken from the rules of the world, and are the player's own since. */
	UPROPERTY(SaveGame)
	bool HasInitialized = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool NoBuildCost = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool FlightMode = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool GodMode = false;
};

/** What the display shows of the lists of things to do and to buy. */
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

/** The material that a player likes best for the buildings of a category. */
USTRUCT(BlueprintType)
struct FSubCategoryMaterialDefault
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPCategory> Category;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> MaterialDesc;
};
