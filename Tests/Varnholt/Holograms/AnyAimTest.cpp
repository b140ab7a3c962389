#include "HologramBench.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Math/RandomStream.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlockRecipe.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Serialization/ObjectAndNameAsStringProxyArchive.h"

#include <gtest/gtest.h>

/** Whether only the money is missing. */
static bool CanStand(const AQPHologram& hologram)
{
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	hologram.GetConstructDisqualifiers(reasons);
	const auto isInTheWay = [](const TSubclassOf<UQPConstructDisqualifier>& reason)
	{ return reason != UQPCDUnaffordable::StaticClass() && !UQPConstructDisqualifier::GetIsSoftDisqualifier(reason); };
	return !reasons.ContainsByPredicate(isInTheWay);
}

/** The aim comes from players, the message from whoever sends one. */
TEST(Structures, AreSoundWhateverPlayersAimAtAndSend)
{
	FHologramBench bench;
	FRandomStream random(7);
	const auto anywhere = [&random](double size)
	{ return FVector(random.FRandRange(-size, size), random.FRandRange(-size, size), random.FRandRange(-size, size)); };
	const TSubclassOf<UQPSchematic> halls =
		LoadClass<UQPSchematic>(nullptr, TEXT("/Game/Progression/Schematic_Halls.Schematic_Halls_C"));
	const TArray<TSubclassOf<UQPRecipe>> recipes =
		CastChecked<UQPUnlockRecipe>(UQPSchematic::GetUnlocks(halls)[0])->GetRecipesToUnlock();
	TArray<AQPBuildable*> others;
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		others.Add(bench.Build(*recipe->GetPathName(), FTransform(FVector(others.Num() * 3000., 0, 0))));
	}

	int32 numBuilt = 0;
	for (int32 round = 0; round < 20 * recipes.Num(); ++round)
	{
		const TSubclassOf<UQPRecipe> recipe = recipes[round % recipes.Num()];
		SCOPED_TRACE(testing::PrintToString(recipe->GetName()));
		const auto hold = [&] { return bench.Hold(*recipe->GetPathName()); };
		AQPHologram* const players = hold();
		players->SetSnapToGuideLines(random.RandRange(0, 1) > 0);
		for (int32 frame = 0; frame < 3; ++frame)
		{
			AQPBuildable* const other = others[random.RandRange(0, others.Num() - 1)];
			const FVector normals[] = {FVector::UpVector, FVector::DownVector, FVector::ForwardVector, anywhere(1)};
			FHitResult hit(
				other, nullptr, other->GetActorLocation() + anywhere(500), normals[random.RandRange(0, 3)].GetSafeNormal());
			hit.bBlockingHit = random.RandRange(0, 9) > 0;
			hit.TraceStart = hit.Location + anywhere(900);
			hit.TraceEnd = hit.Location * 2 - hit.TraceStart;
			players->Scroll(random.RandRange(-3, 3));
			bench.Aim(*players, hit);
			EXPECT_LT(FVector::Dist(players->GetActorLocation(), other->GetActorLocation()), 5000);
		}
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		FObjectAndNameAsStringProxyArchive texts(writer, false);
		FQPPendingConstructionHologramArchive message(texts, players);
		players->PreConstructMessageSerialization();
		players->SerializeConstructMessage(message, FNetConstructionID());
		players->Destroy();

		for (int32 numWrong = 0; numWrong < 3; ++numWrong)
		{
			AQPHologram* const servers = hold();
			FMemoryReader reader(bytes);
			FObjectAndNameAsStringProxyArchive readTexts(reader, false);
			FQPPendingConstructionHologramArchive read(readTexts, servers);
			servers->ResetConstructDisqualifiers();
			servers->SerializeConstructMessage(read, FNetConstructionID());
			if (!read.IsError())
			{
				servers->PostConstructMessageDeserialization();
				servers->ValidatePlacementAndCost(bench.Inventory);
			}
			if (!read.IsError() && CanStand(*servers))
			{
				TArray<AActor*> built;
				built.Add(servers->Construct(built, FNetConstructionID()));
				numBuilt += built.Num();
				for (AActor* const building : built)
				{
					EXPECT_FALSE(building->GetActorTransform().ContainsNaN());
					building->Destroy();
				}
			}
			servers->Destroy();
			bytes[random.RandRange(0, bytes.Num() - 1)] = uint8(random.RandRange(0, 255));
		}
	}
	EXPECT_GT(numBuilt, recipes.Num());
}
