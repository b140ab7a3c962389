#pragma once

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Engine/HitResult.h"
#include "Framework/QPGameMode.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Holograms/QPHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Serialization/ObjectAndNameAsStringProxyArchive.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

/** Returns true if this is one of the reasons why the building cannot stand there, or why the player is warned. */
inline bool IsRefusedFor(const AQPHologram& hologram, UClass* reason)
{
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	hologram.GetConstructDisqualifiers(reasons);
	return reasons.Contains(TSubclassOf<UQPConstructDisqualifier>(reason));
}

/** Returns the hit of a player who looks from one place to another, and aims at nothing between them. */
inline FHitResult LookThrough(const FVector& from, const FVector& to)
{
	FHitResult hit;
	hit.TraceStart = from;
	hit.TraceEnd = hit.Location = to;
	return hit;
}

/**
 * Holds building previews as the build gun does, but without a gun and a player.
 *
 *	FHologramBench bench;
 *	AQPHologram* const preview = bench.Hold(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"));
 *	bench.AimAt(*preview, FVector(1234, 0, 0));
 */
class FHologramBench
{
public:
	FHologramBench() : World({.GameMode = AQPGameMode::StaticClass()})
	{
		Holder = World.Spawn<AActor>();
		Inventory = UQPInventoryLibrary::CreateInventoryComponent(Holder, TEXT("Inventory"));
	}

	AQPHologram* Hold(const TCHAR* recipe)
	{
		return AQPHologram::SpawnHologramFromRecipe(LoadClass<UQPRecipe>(nullptr, recipe), Holder, FVector::ZeroVector, nullptr);
	}

	/** Chooses the build mode of the next previews, for example "Building/Mode_Row". */
	void ChooseMode(const TCHAR* mode)
	{
		AQPBuildGun* gun = Cast<AQPBuildGun>(Holder);
		if (!gun)
		{
			gun = World.Spawn<AQPBuildGun>();
			gun->SetActorHiddenInGame(false);
			Holder = gun;
		}
		gun->SetCurrentBuildGunMode(LoadSample<UQPHologramBuildModeDescriptor>(mode));
	}

	/** Builds and returns a building. If it has no actor of its own, returns its temporary actor. */
	AQPBuildable* Build(const TCHAR* recipe, const FTransform& place)
	{
		const TSubclassOf<UQPRecipe> price = LoadClass<UQPRecipe>(nullptr, recipe);
		const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(price);
		AQPBuildable* const building = AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(type, place);
		building->SetBuiltWithRecipe(price);
		building->FinishSpawning(place);
		AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(World);
		return IsValid(building) ? building
								 : records->FindOrSpawnBuildableForRuntimeData(type, records->GetRecords(type).Num() - 1);
	}

	/** Runs one frame of the preview. The player aims from above at a place on the actor, or on the ground if it is null. */
	void AimAt(AQPHologram& hologram, const FVector& location, AActor* actor = nullptr)
	{
		FHitResult hit(actor, nullptr, location, FVector::UpVector);
		hit.bBlockingHit = true;
		hit.TraceStart = location + FVector(-100, 0, 500);
		hit.TraceEnd = location + FVector(100, 0, -500);
		Aim(hologram, hit);
	}

	/** Runs one frame of the preview with this hit result. */
	void Aim(AQPHologram& hologram, const FHitResult& hit)
	{
		hologram.ResetConstructDisqualifiers();
		hologram.SetActorHiddenInGame(!hologram.IsValidHitResult(hit));
		hologram.PreHologramPlacement(hit);
		if (!hologram.TryUpgrade(hit) && !hologram.TrySnapToActor(hit))
		{
			hologram.SetHologramLocationAndRotation(hit);
		}
		hologram.PostHologramPlacement(hit);
		hologram.ValidatePlacementAndCost(Inventory);
	}

	/** Returns true if the building could stand there, even if the player cannot afford it. */
	static bool CanStand(const AQPHologram& hologram)
	{
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		hologram.GetConstructDisqualifiers(reasons);
		const auto isInTheWay = [](const TSubclassOf<UQPConstructDisqualifier>& reason)
		{ return reason != UQPCDUnaffordable::StaticClass() && !UQPConstructDisqualifier::GetIsSoftDisqualifier(reason); };
		return !reasons.ContainsByPredicate(isInTheWay);
	}

	static TArray<uint8> Write(AQPHologram& players)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		FObjectAndNameAsStringProxyArchive texts(writer, false);
		FQPPendingConstructionHologramArchive message(texts, &players);
		players.PreConstructMessageSerialization();
		players.SerializeConstructMessage(message, FNetConstructionID());
		EXPECT_FALSE(message.IsError());
		return bytes;
	}
	/** Creates the server's preview from a construction message. Returns null if the server refuses the message. */
	AQPHologram* Read(const TArray<uint8>& message, TSubclassOf<UQPRecipe> recipe)
	{
		AQPHologram* const servers = AQPHologram::SpawnHologramFromRecipe(recipe, Holder, FVector::ZeroVector, nullptr);
		FMemoryReader reader(message);
		FObjectAndNameAsStringProxyArchive texts(reader, false);
		FQPPendingConstructionHologramArchive read(texts, servers);
		servers->ResetConstructDisqualifiers();
		servers->SerializeConstructMessage(read, FNetConstructionID());
		if (read.IsError())
		{
			servers->Destroy();
			return nullptr;
		}
		servers->PostConstructMessageDeserialization();
		servers->ValidatePlacementAndCost(Inventory);
		return servers;
	}
	/** Builds what the player's preview shows, as the server does. Returns null if the server refuses the message. */
	AActor* BuildOnServer(AQPHologram& players, TArray<AActor*>& out_parts)
	{
		AQPHologram* const servers = Read(Write(players), players.GetRecipe());
		AActor* const built = servers ? servers->Construct(out_parts, FNetConstructionID()) : nullptr;
		if (servers)
		{
			servers->Destroy();
		}
		return built;
	}

	FTestWorld World;
	AActor* Holder = nullptr;
	UQPInventoryComponent* Inventory = nullptr;
};
