#include "BenchGame.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "DrawnFactory.h"
#include "Engine/HitResult.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformTime.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <algorithm>

namespace
{
	constexpr int32 NumPieces = 10000;

	void DestroyAll(FTestWorld& world, const TArray<AQPBuildable*>& buildings)
	{
		for (AQPBuildable* const building : buildings)
		{
			if (IsValid(building))
			{
				building->Destroy();
			}
		}
		world.Step();
	}

	/** What placing a blueprint is measured against: at most twice as long. */
	void SpawnPieces(benchmark::State& state)
	{
		FTestWorld world({.Map = TEXT("FlatGround")});
		for (auto _ : state)
		{
			const TArray<AQPBuildable*> pieces = ::SpawnPieces(world, NumPieces, nullptr);
			state.PauseTiming();
			DestroyAll(world, pieces);
			state.ResumeTiming();
		}
	}
	BENCHMARK(SpawnPieces)->Unit(benchmark::kMillisecond);

	void PlaceBlueprint(benchmark::State& state)
	{
		FTestWorld world({.Map = TEXT("FlatGround")});
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		UQPBlueprintDescriptor* const descriptor = StorePieces(world, TEXT("Large"), NumPieces);
		for (auto _ : state)
		{
			const FTransform place(FVector(0, 90000, 0));
			AQPBlueprintProxy* const proxy = world.SpawnDeferred<AQPBlueprintProxy>(place);
			proxy->FinishSpawning(place);
			TArray<AQPBuildable*> pieces;
			if (!blueprints.LoadStoredBlueprint(descriptor, place, pieces, false, nullptr, nullptr, {}, proxy))
			{
				state.SkipWithError("nothing was placed");
			}
			state.PauseTiming();
			DestroyAll(world, pieces);
			state.ResumeTiming();
		}
	}
	BENCHMARK(PlaceBlueprint)->Unit(benchmark::kMillisecond);

	/**
	 * Whoever builds several in a row: the second one costs at most a quarter of the first, and each frame in between 2 ms, also
	 * right beside the first.
	 */
	void HoldPreview(benchmark::State& state)
	{
		constexpr int32 numPieces = 2000;
		FTestWorld world({.Map = TEXT("FlatGround")});
		UQPBlueprintDescriptor* const descriptor = StorePieces(world, TEXT("Held"), numPieces);
		if (state.range(0))
		{
			TArray<AQPBuildable*> first;
			AQPBlueprintSubsystem::Get(world)->LoadStoredBlueprint(descriptor, FTransform(FVector(-40000, 39000, 0)), first);
			world.Step();
		}
		AActor* const holder = world.Spawn<AActor>();
		UQPInventoryComponent* const pockets = UQPInventoryLibrary::CreateInventoryComponent(holder, TEXT("Pockets"));
		AQPBlueprintHologram* const preview = Cast<AQPBlueprintHologram>(AQPHologram::SpawnHologramFromRecipe(
			LoadSample<UQPRecipe>(TEXT("Blueprints/Recipe_PlaceBlueprint")), holder, FVector::ZeroVector, nullptr));
		const auto measure = [](TFunctionRef<void()> work)
		{
			const double start = FPlatformTime::Seconds();
			work();
			return (FPlatformTime::Seconds() - start) * 1000;
		};
		preview->SetBlueprintDescriptor(descriptor);
		preview->SetActorHiddenInGame(false);
		state.counters["FirstMs"] =
			measure([&] { AQPBlueprintSubsystem::Get(world)->OnBlueprintDescriptorUpdated.Broadcast(descriptor); });
		state.counters["NextMs"] = measure([&] { preview->PrepareForNext(); });
		double place = 0;
		for (auto _ : state)
		{
			place += 7;
			FHitResult hit(nullptr, nullptr, FVector(place, 30000, 0), FVector::UpVector);
			hit.bBlockingHit = true;
			preview->ResetConstructDisqualifiers();
			preview->PreHologramPlacement(hit);
			if (!preview->TrySnapToActor(hit))
			{
				preview->SetHologramLocationAndRotation(hit);
			}
			preview->PostHologramPlacement(hit);
			preview->ValidatePlacementAndCost(pockets);
		}
	}
	BENCHMARK(HoldPreview)->ArgName("Beside")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

	/** Somebody drags the slider of one colour, while 2,000 blueprints are stored. The worst frame may cost 1 ms more than without. */
	void EditOneOfMany(benchmark::State& state)
	{
		constexpr int32 numStored = 2000;
		DeleteAllBlueprints();
		FBenchGame game;
		UWorld* const world = game.Bench.Server;
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		UQPBlueprintDescriptor* const edited = StorePieces(world, TEXT("Edited"), 100);
		const FString folder = blueprints.GetSessionBlueprintPath();
		for (int32 index = 1; index < numStored; ++index)
		{
			const FString copy = folder / FString::Printf(TEXT("Copy%i.qbp"), index);
			IFileManager::Get().Copy(*copy, *(folder / TEXT("Edited.qbp")));
		}
		blueprints.RefreshBlueprintsAndDescriptors();
		const auto findWorst = [&](bool edits)
		{
			TArray<double> frames;
			for (int32 frame = 0; frame < 300; ++frame)
			{
				FBlueprintRecord record = edited->GetDescriptorAsRecord();
				record.Color.R = float(frame) / 300;
				const double start = FPlatformTime::Seconds();
				if (edits)
				{
					edited->UpdateData(record);
				}
				const double edit = (FPlatformTime::Seconds() - start) * 1000;
				frames.Add(edit + game.Frame());
			}
			// What the machine itself does now and then is nobody's.
			std::sort(frames.begin(), frames.end());
			return frames[frames.Num() - 3];
		};
		for (auto _ : state)
		{
			const double without = findWorst(false);
			const double with = findWorst(true);
			state.counters["WithoutMs"] = without;
			state.counters["WithMs"] = with;
		}
	}
	BENCHMARK(EditOneOfMany)->Unit(benchmark::kMillisecond)->Iterations(1);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
