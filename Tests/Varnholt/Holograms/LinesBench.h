#pragma once

#include "Buildables/QPBuildable.h"
#include "Common/QPConstructDisqualifier.h"
#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPGameState.h"
#include "HologramBench.h"
#include "Holograms/QPBuildableHologram.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Recipes/QPRecipeManager.h"

#include <gtest/gtest.h>

/** Returns the last connection of this direction, or null. */
inline UQPFactoryConnectionComponent* FindConnection(const AActor* building, EFactoryConnectionDirection direction)
{
	UQPFactoryConnectionComponent* found = nullptr;
	building->ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&](UQPFactoryConnectionComponent* connection) { found = connection->GetDirection() == direction ? connection : found; });
	return found;
}

/** Builds lines as a player does who has all recipes. */
class FLinesBench : public FHologramBench
{
public:
	FLinesBench()
	{
		for (const TCHAR* const recipe : {TEXT("/Game/Conveyors/Recipe_BuildBeltPole"),
				 TEXT("/Game/Conveyors/Recipe_BuildBeltBracket"), TEXT("/Game/Conveyors/Recipe_BuildBeltHanger"),
				 TEXT("/Game/Recipes/Recipe_BuildPowerLine"), TEXT("/Game/Recipes/Recipe_BuildLowPole"),
				 TEXT("/Game/Pipes/Recipe_BuildPipeStand"), TEXT("/Game/Pipes/Recipe_BuildPipeBracket")})
		{
			AQPRecipeManager::Get(World)->AddAvailableRecipe(LoadRecipe(recipe));
		}
		AQPGameState::Find(World)->SetCheatNoCost(true);
		AddGround(FVector::ZeroVector, 20000);
	}

	AActor* AddGround(const FVector& middleOfTop, double extent)
	{
		AActor* const ground = World.Spawn<AActor>();
		UBoxComponent* const box = NewObject<UBoxComponent>(ground);
		box->SetBoxExtent(FVector(extent, extent, 100));
		box->SetRelativeLocation(middleOfTop - FVector(0, 0, 100));
		box->SetCollisionProfileName(TEXT("BlockAll"));
		ground->SetRootComponent(box);
		box->RegisterComponent();
		return ground;
	}

	/** Loads a recipe by its path. The name of the class may follow: "/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C". */
	static TSubclassOf<UQPRecipe> LoadRecipe(const FString& path)
	{
		const FString name = path.RightChop(path.Find(TEXT("Recipe_"), ESearchCase::CaseSensitive, ESearchDir::FromEnd));
		return LoadClass<UQPRecipe>(nullptr, *(path.EndsWith(TEXT("_C")) ? path : path + TEXT(".") + name + TEXT("_C")));
	}
	AQPHologram* HoldRecipe(const TCHAR* name)
	{
		return AQPHologram::SpawnHologramFromRecipe(LoadRecipe(name), Holder, FVector::ZeroVector, nullptr);
	}
	/** Locks the preview, moves it by `offset`, and looks elsewhere. Returns false if this preview cannot be moved now. */
	bool Nudge(AQPHologram& hologram, const FVector& offset)
	{
		hologram.LockHologramPosition(true);
		AQPHologram* const target = hologram.GetNudgeHologramTarget();
		const bool canNudge = target && target->CanNudgeHologram();
		if (canNudge)
		{
			EXPECT_EQ(target->AddNudgeOffset(offset), ENudgeFailReason::NFR_Success);
		}
		hologram.ResetConstructDisqualifiers();
		hologram.PreHologramPlacement(FHitResult());
		hologram.SetHologramNudgeLocation();
		hologram.PostHologramPlacement(FHitResult());
		hologram.ValidatePlacementAndCost(Inventory);
		return canNudge;
	}
	/** Clicks, and expects that the preview allows it. */
	bool Click(AQPHologram& hologram)
	{
		EXPECT_TRUE(hologram.CanTakeNextBuildStep()) << GetReasons(hologram);
		const bool isFinished = hologram.DoMultiStepPlacement(false);
		EXPECT_TRUE(isFinished || hologram.IsChanged()) << "the player cannot start again";
		return isFinished;
	}
	static std::string GetReasons(const AQPHologram& hologram)
	{
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		hologram.GetConstructDisqualifiers(reasons);
		std::string text;
		for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
		{
			text += testing::PrintToString(reason->GetName()) + " ";
		}
		return text;
	}
	/** A place at which the player aims */
	struct FAim
	{
		FVector Place;
		/** Null for the ground */
		AActor* Actor = nullptr;
		/** Side of the actor that the player sees */
		FVector Normal = FVector::UpVector;
	};
	/** Runs one frame of the preview. */
	void AimAtSide(AQPHologram& hologram, const FAim& aim)
	{
		FHitResult hit(aim.Actor, nullptr, aim.Place, aim.Normal);
		hit.bBlockingHit = true;
		hit.TraceStart = aim.Place + aim.Normal * 500 - FVector(100, 0, 0);
		hit.TraceEnd = aim.Place * 2 - hit.TraceStart;
		Aim(hologram, hit);
	}
	/** Returns true if the arrow at the second end of a belt or lift shows that items leave there. */
	static bool ShowsItemsLeaving(const AQPHologram& hologram)
	{
		const auto countArrows = [&](const FName& tag)
		{ return hologram.GetComponentsByTag(UStaticMeshComponent::StaticClass(), tag).Num(); };
		EXPECT_EQ(countArrows(AQPBuildableHologram::mInputConnectionMeshTag) +
					  countArrows(AQPBuildableHologram::mOutputConnectionMeshTag),
			1);
		return countArrows(AQPBuildableHologram::mOutputConnectionMeshTag) > 0;
	}
	/** Clicks at each of these places. Expects that only the last click finishes the preview, and that nothing is in its way. */
	AQPHologram* Draw(const TCHAR* recipe, const TArray<FAim>& clicks)
	{
		AQPHologram* const hologram = HoldRecipe(recipe);
		for (int32 click = 0; click < clicks.Num(); ++click)
		{
			AimAtSide(*hologram, clicks[click]);
			const bool isLast = click == clicks.Num() - 1;
			EXPECT_EQ(Click(*hologram), isLast) << click;
		}
		EXPECT_EQ(GetReasons(*hologram), "");
		return hologram;
	}
	/** Builds as the server does, only from the data that the client sends. */
	template <typename T>
	T* Construct(AQPHologram& hologram, TArray<AActor*>& out_children)
	{
		AQPHologram* const servers = Read(Write(hologram), hologram.GetRecipe());
		hologram.Destroy();
		EXPECT_TRUE(servers && servers->CanConstruct()) << (servers ? GetReasons(*servers) : "refused");
		T* const built = servers ? Cast<T>(servers->Construct(out_children, FNetConstructionID())) : nullptr;
		if (servers)
		{
			servers->Destroy();
		}
		return built;
	}
	/** Places a building, also where nobody could build it. */
	AQPBuildable* Place(const TCHAR* recipe, const FTransform& place)
	{
		return FHologramBench::Build(*LoadRecipe(recipe)->GetPathName(), place);
	}
	AQPBuildable* Build(const TCHAR* recipe, const FVector& location)
	{
		AQPHologram* const hologram = HoldRecipe(recipe);
		AimAt(*hologram, location);
		TArray<AActor*> children;
		return Construct<AQPBuildable>(*hologram, children);
	}
	/** Builds a floor whose center is at `place`, and a hole for pipes or lifts in its middle. */
	AQPBuildablePassthrough* AddHole(const FVector& place, const TCHAR* recipe = TEXT("/Game/Building/Recipe_PipeHole"))
	{
		AQPBuildable* const floor = Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(place));
		TArray<AActor*> children;
		return Construct<AQPBuildablePassthrough>(*Draw(recipe, {{place + FVector(0, 0, 50), floor}}), children);
	}
};
