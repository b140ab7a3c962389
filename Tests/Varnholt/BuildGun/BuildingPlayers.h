#pragma once

#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Buildables/QPBuildable.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"

/** People who join the sample game and build with their own keys. */
class FBuildingPlayersTest : public FJoinedPlayersTest
{
protected:
	using FJoinedPlayersTest::FJoinedPlayersTest;

	static TSubclassOf<UQPRecipe> FindRecipe(const TCHAR* name) { return LoadSample<UQPRecipe>(TEXT("Recipes"), name); }
	/** The server's. */
	UQPInventoryComponent* GetPockets(const TCHAR* name) const
	{
		return FindOnServer(name)->GetPawn<AQPCharacterPlayer>()->GetInventory();
	}
	/** Exactly what that many of them cost. */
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
	/** The player's own, or null. */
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

	/** Those that somebody there can see. */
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
};
