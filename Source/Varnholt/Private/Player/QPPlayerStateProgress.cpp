#include "Recipes/QPRecipe.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPStorySubsystem.h"

void AQPPlayerState::GiveAccessToPlayerSpecificSchematic(TSubclassOf<UQPSchematic> schematic)
{
	mPlayerSpecificSchematics.AddUnique(schematic);
}

bool AQPPlayerState::IsPlayerSpecificSchematicPurchased(TSubclassOf<UQPSchematic> schematic) const
{
	return mPlayerSpecificSchematics.Contains(schematic);
}

void AQPPlayerState::AddNewRecipe(TSubclassOf<UQPRecipe> recipe)
{
	mNewRecipes.AddUnique(recipe);
}

void AQPPlayerState::RemoveRecipe(TSubclassOf<UQPRecipe> recipe)
{
	if (HasAuthority())
	{
		mNewRecipes.Remove(recipe);
	}
	else
	{
		Server_RemoveRecipe(recipe);
	}
}

void AQPPlayerState::Server_RemoveRecipe_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	RemoveRecipe(recipe);
}

void AQPPlayerState::MarkMessageAsPlayed(UQPMessage* message)
{
	if (!message || message->mCanBeRepeated)
	{
		return;
	}
	if (HasAuthority())
	{
		mPlayedMessages.AddUnique(message);
	}
	else
	{
		Server_MarkMessageAsPlayed(message);
	}
}

void AQPPlayerState::Server_MarkMessageAsPlayed_Implementation(UQPMessage* message)
{
	MarkMessageAsPlayed(message);
}

void AQPPlayerState::FetchImportantMessages()
{
	if (const AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		for (UQPMessage* const message : story->GetAllPlayedMessages())
		{
			if (IsValid(message) && message->IsMessageConsideredImportant())
			{
				mPlayedMessages.AddUnique(message);
			}
		}
	}
}

void AQPPlayerState::Client_OnRecipeConstructed_Implementation(TSubclassOf<UQPRecipe> recipe, int32 numConstructed)
{
	Native_OnRecipeConstructed(recipe, numConstructed);
}

void AQPPlayerState::Native_OnRecipeConstructed(TSubclassOf<UQPRecipe> recipe, int32 numConstructed)
{
	mShoppingListComponent->RemoveAmountFromShoppingList(recipe.Get(), numConstructed);
	mOnShoppingListUpdated.Broadcast();
}
