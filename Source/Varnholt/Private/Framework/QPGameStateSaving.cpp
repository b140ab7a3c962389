#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPGameStateRemoteCallObject.h"
#include "GameFramework/PlayerState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPBuildableLightSettings.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"

void AQPGameState::Serialize(FArchive& archive)
{
	TArray<TPair<const FObjectProperty*, UObject*>> services;
	if (archive.IsSaveGame() && archive.IsLoading())
	{
		for (const FObjectProperty* const property : TFieldIterator<FObjectProperty>(GetClass()))
		{
			if (AQPSubsystem* const service = Cast<AQPSubsystem>(property->GetObjectPropertyValue_InContainer(this)))
			{
				services.Add({property, service});
			}
		}
	}
	Super::Serialize(archive);
	for (const auto& [property, service] : services)
	{
		// Loading sets the pointer to null if the save has no such subsystem. Keeps this world's subsystem instead.
		if (!property->GetObjectPropertyValue_InContainer(this))
		{
			property->SetObjectPropertyValue_InContainer(this, service);
		}
	}
	if (archive.IsSaveGame())
	{
		// Writes an empty array, because the save format requires one. Ignores its entries when loading.
		TArray<TObjectPtr<UObject>> nothing;
		archive << nothing;
	}
}

void AQPGameState::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mPlayDurationWhenLoaded += int32(GetWorld()->GetTimeSeconds());
}

void AQPGameState::PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mPlayDurationWhenLoaded -= int32(GetWorld()->GetTimeSeconds());
}

void AQPGameState::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	WarnOfLoadedNulls(PlayerArray.RemoveAllSwap([](const auto& player) { return !player; }), TEXT("PlayerArray"));
	// Moves the saved players from PlayerArray to InactivePlayerArray, because nobody has joined yet. Bots stay in PlayerArray.
	if (AGameMode* const gameMode = GetWorld()->GetAuthGameMode<AGameMode>())
	{
		const auto isPerson = [](const TObjectPtr<APlayerState>& player) { return !player->IsABot(); };
		for (const TObjectPtr<APlayerState>& player : PlayerArray.FilterByPredicate(isPerson))
		{
			player->SetIsInactive(true);
			player->SetReplicates(false);
			gameMode->InactivePlayerArray.AddUnique(player);
		}
		PlayerArray.RemoveAll(isPerson);
	}
	RepairLightColors();
	RepairSwatchGroups();
}

void AQPGameState::RepairLightColors()
{
	const TArray<FLinearColor>& defaults = UQPBuildableLightSettings::Get()->mDefaultColorSlots;
	const int32 numLoaded = mBuildableLightColorSlots.Num();
	mBuildableLightColorSlots.SetNum(defaults.Num());
	for (int32 slot = numLoaded; slot < defaults.Num(); ++slot)
	{
		mBuildableLightColorSlots[slot] = defaults[slot];
	}
	OnRep_BuildableLightColorSlots();
}

void AQPGameState::RepairSwatchGroups()
{
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	const TSubclassOf<UQPFactoryCustomizationCollection> swatches =
		subsystem ? subsystem->GetCollectionForCustomizationClass(UQPFactoryCustomizationDescriptor_Swatch::StaticClass())
				  : nullptr;
	mSwatchGroupDatum.SetNum(FMath::Max(mSwatchGroupDatum.Num(), mSwatchGroupFallbackDatum.Num()));
	for (int32 index = 0; index < mSwatchGroupDatum.Num(); ++index)
	{
		FSwatchGroupData& group = mSwatchGroupDatum[index];
		if (!group.SwatchGroup && mSwatchGroupFallbackDatum.IsValidIndex(index))
		{
			UE_LOG(LogGame, Warning,
				TEXT("GAMESTATE POSTLOAD: NULL Swatch group found at index %i. Initializing to Fallback Data."), index);
			group = mSwatchGroupFallbackDatum[index];
		}
		else if (!group.SwatchGroup)
		{
			UE_LOG(LogGame, Warning,
				TEXT("GAMESTATE POSTLOAD: NULL Swatch group found at index %i. FallbackData Invalid: Initializing to Default "
					 "Swatch. "
					 "This should not happen."),
				index);
			group.SwatchGroup = UQPSwatchGroup_Standard::StaticClass();
			group.Swatch = swatches ? swatches.GetDefaultObject()->GetDefaultCustomization().Get() : nullptr;
		}
		// Searches by group instead of by index, because mSwatchGroupDatum contains additional groups if it comes from an older save.
		const FSwatchGroupData* const fallback = mSwatchGroupFallbackDatum.FindByPredicate(
			[&group](const FSwatchGroupData& other) { return other.SwatchGroup == group.SwatchGroup; });
		if (fallback && group.Swatch &&
			UQPFactoryCustomizationDescriptor::GetID(group.Swatch) == FFactoryCustomizationColorSlot::CustomID)
		{
			UE_LOG(LogGame, Log, TEXT("Falling back swatch group. Group %s was using custom swatch which is bad."),
				*GetNameSafe(group.SwatchGroup));
			group.Swatch = fallback->Swatch;
		}
	}
}

void AQPGameState::TryGiveStartingRecipes(const AQPCharacterPlayer* inPlayer)
{
	if (!HasAuthority() || Exchange(mHasGivenStartingRecipes, true))
	{
		return;
	}
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	const int32 startingTier = mIsCreativeModeEnabled ? GetWorld()->GetSubsystem<UQPAdvancedGameSettings>()->GetIntOptionValue(
															TEXT("QP.GameRules.StartingTier"))
							   : gameMode && gameMode->ShouldSkipOnboarding() ? 1
																			  : 0;
	for (const auto& [tier, amounts] : UQPPlayerSettings::Get()->mRecipesToGivePlayersPerTier)
	{
		for (const FRecipeAmountPair& pair : tier <= startingTier ? amounts.RecipeAmountPairs : TArray<FRecipeAmountPair>())
		{
			const TSubclassOf<UQPRecipe> recipe = pair.Recipe.LoadSynchronous();
			for (const FItemAmount& ingredient : recipe ? UQPRecipe::GetIngredients(recipe) : TArray<FItemAmount>())
			{
				inPlayer->GetInventory()->AddStack(FInventoryStack(ingredient.Amount * pair.Amount, ingredient.ItemClass));
			}
		}
	}
}

/** Calls `function` with the remote call object of each player on another computer. */
template <typename FunctionType>
static void ForEachRemotePlayer(const UWorld* world, FunctionType&& function)
{
	for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
	{
		const AQPPlayerController* const controller = Cast<AQPPlayerController>(it->Get());
		if (controller && !controller->IsLocalController())
		{
			if (UQPGameStateRemoteCallObject* const calls =
					controller->GetRemoteCallObjectOfClass<UQPGameStateRemoteCallObject>())
			{
				function(calls);
			}
		}
	}
}

void AQPGameState::BroadcastAutoSaveTimeNotification(float timeLeft)
{
	mOnAutoSaveTimeNotification.Broadcast(timeLeft);
	ForEachRemotePlayer(
		GetWorld(), [timeLeft](UQPGameStateRemoteCallObject* calls) { calls->Client_SendAutoSaveTimeNotification(timeLeft); });
}

void AQPGameState::BroadcastAutoSaveFinishedNotification()
{
	mOnAutoSaveFinished.Broadcast();
	ForEachRemotePlayer(
		GetWorld(), [](UQPGameStateRemoteCallObject* calls) { calls->Client_SendAutoSaveFinishedNotification(); });
}

void AQPGameState::BroadcastServerRestartTimeNotification(float timeLeft)
{
	mOnRestartTimeNotification.Broadcast(timeLeft);
	ForEachRemotePlayer(
		GetWorld(), [timeLeft](UQPGameStateRemoteCallObject* calls) { calls->Client_SendRestartTimeNotification(timeLeft); });
}
