#include "Progression/QPUnlockRecipe.h"

#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Progression/QPUnlockSubsystem.h"

void UQPUnlockRecipe::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	AQPRecipeManager* const manager = AQPRecipeManager::Get(unlockSubsystem);
	for (const TSubclassOf<UQPRecipe>& recipe : mRecipes)
	{
		if (manager && recipe)
		{
			manager->AddAvailableRecipe(recipe);
		}
	}
}
