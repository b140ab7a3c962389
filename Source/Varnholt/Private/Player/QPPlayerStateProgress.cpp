#include "Blueprints/QPBlueprintSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Framework/QPGameState.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPUnlockSettings.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "TimerManager.h"

void AQPPlayerState::GiveAccessToPlayerSpecificSchematic(TSubclassOf<UQPSchematic> schematic)
{
	mPlayerSpecificSchematics.AddUnique(schematic);
}

bool AQPPlayerState::IsPlayerSpecificSchematicPurchased(TSubclassOf<UQPSchematic> schematic) const
{
	// A checkmark schematic counts only for the player name for which it was bought.
	const TSubclassOf<UQPSchematic> checkmark = UQPUnlockSettings::GetCheckmarkSchematicClass();
	const AQPUnlockSubsystem* const unlocks =
		checkmark && schematic && schematic->IsChildOf(checkmark) ? AQPUnlockSubsystem::Get(GetWorld()) : nullptr;
	return mPlayerSpecificSchematics.Contains(schematic) &&
		   (!unlocks || unlocks->DoesPlayerHaveCheckmarkUnlocked(GetPlayerName()));
}

void AQPPlayerState::OnRep_PlayerSpecificSchematics(const TArray<TSubclassOf<UQPSchematic>>& previousPlayerSpecificSchematics)
{
	AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	if (!manager)
	{
		return;
	}
	const TArray<TSubclassOf<UQPSchematic>> bought = mPlayerSpecificSchematics.FilterByPredicate(
		[&previousPlayerSpecificSchematics](const TSubclassOf<UQPSchematic>& schematic)
		{ return !previousPlayerSpecificSchematics.Contains(schematic); });
	AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(GetPawn());
	for (const TSubclassOf<UQPSchematic>& schematic : bought)
	{
		manager->PurchasedSchematicDelegate.Broadcast(schematic);
		manager->PurchasedSchematicInstigatorDelegate.Broadcast(schematic, character);
	}
	manager->PurchasedSchematicsInstigatorDelegate.Broadcast(bought, character);
}

void AQPPlayerState::ListenForSchematicPurchased()
{
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld()))
	{
		manager->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPPlayerState::Native_OnSchematicPurchased);
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerState::ListenForSchematicPurchased);
	}
}

void AQPPlayerState::Native_OnSchematicPurchased(TSubclassOf<UQPSchematic> schematic)
{
	mShoppingListComponent->RemoveFromShoppingList(schematic.Get());
	mOnShoppingListUpdated.Broadcast();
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

void AQPPlayerState::Native_OnBlueprintConstructed(const FString& blueprintName, int32 numConstructed)
{
	mShoppingListComponent->RemoveBlueprintFromShoppingList(blueprintName, numConstructed);
	mOnShoppingListUpdated.Broadcast();
}

QP_SERVER_CALL(AQPPlayerState, Server_OnBlueprintRemoved).PerSecond(5);
void AQPPlayerState::Server_OnBlueprintRemoved_Implementation(const FString& blueprintName)
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	// Otherwise, a client could take blueprints that still exist from the shopping lists of all players.
	const bool isStored = blueprints && blueprints->GetBlueprintDescriptorByName(blueprintName);
	if (!gameState || isStored)
	{
		return;
	}
	for (APlayerState* const other : gameState->PlayerArray)
	{
		if (AQPPlayerState* const player = Cast<AQPPlayerState>(other))
		{
			player->mShoppingListComponent->OnBlueprintRemoved(blueprintName);
			player->Client_OnBlueprintRemoved(blueprintName);
		}
	}
}

void AQPPlayerState::Client_OnBlueprintRemoved_Implementation(const FString& blueprintName)
{
	if (mShoppingListComponent)
	{
		mShoppingListComponent->OnBlueprintRemoved(blueprintName);
	}
}
