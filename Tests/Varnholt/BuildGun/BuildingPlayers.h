#pragma once

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "EngineUtils.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Settings/QPGameUserSettings.h"

/** Players who join the sample game and build with their own keys. */
class FBuildingPlayersTest : public FJoinedPlayersTest
{
protected:
	using FJoinedPlayersTest::FJoinedPlayersTest;

	/** Joins, and waits until the keys of the hotbar work. */
	FNetMachine& Join(const TCHAR* name)
	{
		FNetMachine& client = FJoinedPlayersTest::Join(name);
		const auto hasShortcut = [&]
		{
			const UQPPlayerHotbar* const hotbar = GetState(client)->GetActiveHotbar();
			UQPHotbarShortcut* const shortcut = hotbar ? hotbar->GetShortcutAtIndex(0) : nullptr;
			return shortcut && shortcut->IsValidShortcut(GetController(client));
		};
		EXPECT_TRUE(Bench.StepUntil(hasShortcut));
		return client;
	}

	static TSubclassOf<UQPRecipe> FindRecipe(const TCHAR* name) { return LoadSample<UQPRecipe>(TEXT("Recipes"), name); }
	/** Returns the player's inventory on the server. */
	UQPInventoryComponent* GetPockets(const TCHAR* name) const
	{
		return FindOnServer(name)->GetPawn<AQPCharacterPlayer>()->GetInventory();
	}
	/** Sets the player's inventory to exactly the price of `count` buildings. */
	void GivePrice(const TCHAR* name, TSubclassOf<UQPRecipe> recipe, int32 count = 1) const
	{
		GetPockets(name)->Empty();
		for (const FItemAmount& cost : UQPRecipe::GetIngredients(recipe))
		{
			GetPockets(name)->AddStack(FInventoryStack(cost.Amount * count, cost.ItemClass));
		}
	}
	bool HasPrice(const TCHAR* name, TSubclassOf<UQPRecipe> recipe) const
	{
		return UQPRecipe::IsRecipeAffordable(FindOnServer(name)->GetPawn<AQPCharacterPlayer>(), recipe);
	}

	void LookAt(const FNetMachine& player, const FVector& place) const
	{
		GetController(player)->SetControlRotation((place - GetBody(player)->GetPawnViewLocation()).Rotation());
	}
	void Tap(const FNetMachine& player, const FKey& key)
	{
		player.GetScreen().Press(key);
		Bench.Step(2);
		player.GetScreen().Release(key);
		Bench.Step(2);
	}
	/** Changes an option in the settings of this player's computer. */
	static void SetOption(const FNetMachine& player, const TCHAR* name, const FVariant& value)
	{
		player.Do(
			[&]
			{
				UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
				settings->SetOptionValue(name, value);
				settings->ApplyChanges();
			});
	}
	/** Returns true if the player sees an outline around this actor of the server. */
	bool IsOutlined(const FNetMachine& player, AActor* actor) const
	{
		return std::as_const(*GetBody(player)->GetOutline()).GetOutlineStateForActor(Bench.FindCopy(player, actor)) != nullptr;
	}
	/** Preview of the client's own player, or null. */
	AQPHologram* GetPreview(const FNetMachine& player) const
	{
		const AQPBuildGun* const gun = GetBody(player) ? GetBody(player)->GetBuildGun() : nullptr;
		const UQPBuildGunStateBuild* const state = gun ? Cast<UQPBuildGunStateBuild>(gun->GetCurrentState()) : nullptr;
		return state ? state->GetHologram() : nullptr;
	}
	bool CanBuild(const FNetMachine& player) const
	{
		const AQPHologram* const preview = GetPreview(player);
		return preview && !preview->IsHidden() && preview->CanConstruct();
	}

	/** Returns all visible actors of a type. */
	template <typename T>
	static TArray<T*> FindAll(UWorld* world)
	{
		TArray<T*> found;
		for (TActorIterator<T> it(world); it; ++it)
		{
			if (IsValid(*it) && !it->IsHidden())
			{
				found.Add(*it);
			}
		}
		return found;
	}
	static TArray<AQPBuildable*> FindBuildings(UWorld* world, TSubclassOf<UQPRecipe> recipe)
	{
		TArray<AQPBuildable*> found;
		for (TActorIterator<AQPBuildable> it(world, AQPBuildable::GetBuildableClassFromRecipe(recipe)); it; ++it)
		{
			if (IsValid(*it) && !it->GetIsDismantled())
			{
				found.Add(*it);
			}
		}
		return found;
	}

	/** Places a building as if somebody had built it. */
	void Place(TSubclassOf<UQPRecipe> recipe, const FVector& location) const
	{
		AQPBuildable* const built = Bench.Server->SpawnActorDeferred<AQPBuildable>(
			AQPBuildable::GetBuildableClassFromRecipe(recipe), FTransform(location));
		built->SetBuiltWithRecipe(recipe);
		built->FinishSpawning(FTransform(location));
	}
	/**
	 * Returns the places of all buildings of a recipe, with and without actors. Leaves out temporary actors of buildings without actors.
	 */
	static TArray<FTransform> FindPlaces(UWorld* world, TSubclassOf<UQPRecipe> recipe)
	{
		const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
		TArray<FTransform> places;
		for (const AQPBuildable* const building : FindBuildings(world, recipe))
		{
			if (building->GetClass() == type && !building->GetIsLightweightTemporary())
			{
				places.Add(building->GetActorTransform());
			}
		}
		for (const FRuntimeBuildableInstanceData& record : AQPLightweightBuildableSubsystem::Get(world)->GetRecords(type))
		{
			if (record.IsValid())
			{
				places.Add(record.Transform);
			}
		}
		return places;
	}
	/** Dismantles a building on the server, and returns the items that it gives back. */
	TArray<FInventoryStack> TakeDown(TSubclassOf<UQPRecipe> recipe, const FTransform& place) const
	{
		const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
		AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Bench.Server);
		AQPBuildable* building = nullptr;
		for (int32 index = 0; index < records->GetRecords(type).Num(); ++index)
		{
			const FRuntimeBuildableInstanceData& record = records->GetRecords(type)[index];
			if (record.IsValid() && record.Transform.GetLocation().Equals(place.GetLocation(), 0.1))
			{
				building = records->FindOrSpawnBuildableForRuntimeData(type, index);
			}
		}
		for (AQPBuildable* const actor : FindBuildings(Bench.Server, recipe))
		{
			if (!building && actor->GetActorLocation().Equals(place.GetLocation(), 0.1))
			{
				building = actor;
			}
		}
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(building, refund, false);
		TArray<AActor*> parts;
		IQPDismantleInterface::Execute_GetChildDismantleActors(building, parts);
		parts.Add(building);
		for (AActor* const part : parts)
		{
			IQPDismantleInterface::Execute_Dismantle(part);
		}
		return refund;
	}
};
