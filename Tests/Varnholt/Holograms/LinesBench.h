#pragma once

#include "Buildables/QPBuildable.h"
#include "Common/QPConstructDisqualifier.h"
#include "Components/BoxComponent.h"
#include "Framework/QPGameState.h"
#include "HologramBench.h"
#include "Recipes/QPRecipeManager.h"

#include <gtest/gtest.h>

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

	static TSubclassOf<UQPRecipe> LoadRecipe(const FString& name)
	{
		const FString shortName = name.RightChop(name.Find(TEXT("Recipe_"), ESearchCase::CaseSensitive, ESearchDir::FromEnd));
		return LoadClass<UQPRecipe>(nullptr, *(name + TEXT(".") + shortName + TEXT("_C")));
	}
	AQPHologram* HoldRecipe(const TCHAR* name)
	{
		return AQPHologram::SpawnHologramFromRecipe(LoadRecipe(name), Holder, FVector::ZeroVector, nullptr);
	}
	/** Clicks, and expects that the preview allows it. */
	bool Click(AQPHologram& hologram)
	{
		EXPECT_TRUE(hologram.CanTakeNextBuildStep()) << GetReasons(hologram);
		return hologram.DoMultiStepPlacement(false);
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
	AQPBuildable* Build(const TCHAR* recipe, const FVector& location)
	{
		AQPHologram* const hologram = HoldRecipe(recipe);
		AimAt(*hologram, location);
		TArray<AActor*> children;
		return Construct<AQPBuildable>(*hologram, children);
	}
};
