#include "Recipes/QPRecipeRCO.h"

#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

void UQPRecipeRCO::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPRecipeRCO, mForceNetField_UQPRecipeRemoteCallObject, COND_InitialOnly);
}

/** Returns as many entries as fit into one answer, starting at the requested index. */
static TArray<TSubclassOf<UQPRecipe>> GetPiece(const TArray<TSubclassOf<UQPRecipe>>& recipes, int32 startIndex)
{
	constexpr int32 maxEntries = 512;
	TArray<TSubclassOf<UQPRecipe>> piece;
	if (recipes.IsValidIndex(startIndex))
	{
		piece.Append(recipes.GetData() + startIndex, FMath::Min(recipes.Num() - startIndex, maxEntries));
	}
	return piece;
}

QP_SERVER_CALL(UQPRecipeRCO, Server_RequestAvailableRecipeUpdate).EvenDead();
void UQPRecipeRCO::Server_RequestAvailableRecipeUpdate_Implementation(int32 startIndex)
{
	const AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld());
	Client_RespondAvailableRecipeUpdate(
		GetPiece(manager ? manager->mAvailableRecipes : TArray<TSubclassOf<UQPRecipe>>(), startIndex));
}

void UQPRecipeRCO::Client_RespondAvailableRecipeUpdate_Implementation(const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	if (AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld()))
	{
		manager->ReceiveAvailableRecipes(recipes);
	}
}

QP_SERVER_CALL(UQPRecipeRCO, Server_RequestAllRecipeUpdate).EvenDead();
void UQPRecipeRCO::Server_RequestAllRecipeUpdate_Implementation(int32 startIndex)
{
	const AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld());
	Client_RespondAllRecipeUpdate(GetPiece(manager ? manager->mAllRecipes : TArray<TSubclassOf<UQPRecipe>>(), startIndex));
}

void UQPRecipeRCO::Client_RespondAllRecipeUpdate_Implementation(const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	if (AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld()))
	{
		manager->ReceiveAllRecipes(recipes);
	}
}
