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

	/** Baseline for PlaceBlueprint, which may take at most twice as long. */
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
	 * A player builds the same blueprint several times in a row. Limits: NextMs at most a quarter of FirstMs, and 2 ms for each frame,
	 * also with Beside = 1, where the preview stands right beside a blueprint that is built already.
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

	/** A player drags a color slider while 2,000 blueprints are stored. The worst frame may take 1 ms longer than without the drag. */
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
			// Ignores the two longest frames, which other programs may have caused.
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
