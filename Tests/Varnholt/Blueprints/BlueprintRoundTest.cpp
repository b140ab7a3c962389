#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "EngineUtils.h"
#include "JoinedPlayers.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPBuildableWire.h"
#include "Recipes/QPRecipe.h"
#include "SampleRound.h"

namespace
{
	class BlueprintRound : public FJoinedPlayersTest
	{
	protected:
		BlueprintRound() : FJoinedPlayersTest(TEXT("Drafting")) {}
	};

	template <typename T>
	const T* FindOnly(UWorld* world)
	{
		for (const T* const actor : TActorRange<T>(world))
		{
			return actor;
		}
		return nullptr;
	}

	template <typename T>
	const T* FindMember(const TArray<TObjectPtr<AQPBuildable>>& buildings)
	{
		const TObjectPtr<AQPBuildable>* const found =
			buildings.FindByPredicate([](const AQPBuildable* building) { return Cast<T>(building); });
		return found ? Cast<T>(found->Get()) : nullptr;
	}

	FString ReadTitle(const TArray<TObjectPtr<AQPBuildable>>& buildings)
	{
		FPrefabSignData data;
		if (const AQPBuildableWidgetSign* const sign = FindMember<AQPBuildableWidgetSign>(buildings))
		{
			sign->GetSignPrefabData(data);
		}
		return data.TextElementData.FindRef(TEXT("Title"));
	}

	/** Returns true if the built blueprint stands, looks and is set up like the drawing, turned by a quarter. */
	bool IsLikeDrawing(UWorld* world)
	{
		const AQPBuildableBlueprintDesigner* const room = FindOnly<AQPBuildableBlueprintDesigner>(world);
		const AQPBlueprintProxy* const proxy = FindOnly<AQPBlueprintProxy>(world);
		if (!room || !proxy || room->GetBuildables().Num() != proxy->GetBuildables().Num())
		{
			return false;
		}
		const auto* const drawn = FindMember<AQPBuildableManufacturer>(room->GetBuildables());
		const auto* const built = FindMember<AQPBuildableManufacturer>(proxy->GetBuildables());
		const FQuat turn = FRotator(0, 90, 0).Quaternion();
		const auto hasCopy = [&](AQPBuildable* original)
		{
			const FVector place =
				built->GetActorLocation() + turn.RotateVector(original->GetActorLocation() - drawn->GetActorLocation());
			return proxy->GetBuildables().ContainsByPredicate(
				[&](AQPBuildable* copy)
				{
					return copy && copy->GetClass() == original->GetClass() && copy->GetActorLocation().Equals(place, 1) &&
						   !copy->IsHidden() &&
						   copy->GetCustomizationData_Native().SwatchDesc == original->GetCustomizationData_Native().SwatchDesc;
				});
		};
		const AQPBuildableWire* const wire = FindMember<AQPBuildableWire>(proxy->GetBuildables());
		return drawn && built && built->GetCurrentRecipe() == drawn->GetCurrentRecipe() && wire && wire->GetConnection(0) &&
			   wire->GetConnection(1) && ReadTitle(proxy->GetBuildables()) == TEXT("Melting line") &&
			   !room->GetBuildables().ContainsByPredicate(
				   [&](AQPBuildable* original) { return !original || !hasCopy(original); });
	}
}

TEST_F(BlueprintRound, PlayersDesignBuildAndDismantleDespiteLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const TUniquePtr<FSampleRound> rounds[] = {FSampleRound::Make(TEXT("PlayBlueprintRound"), GetController(ann)),
		FSampleRound::Make(TEXT("PlayBlueprintBuilderRound"), GetController(ben))};
	bool wasLikeDrawing[3] = {};
	while (!rounds[0]->IsOver() || !rounds[1]->IsOver())
	{
		Bench.Step();
		ann.Do([&] { rounds[0]->Tick(1.f / 32); });
		ben.Do([&] { rounds[1]->Tick(1.f / 32); });
		for (const TUniquePtr<FSampleRound>& round : rounds)
		{
			ASSERT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
		}
		UWorld* const worlds[] = {Bench.Server.GetWorld(), ann.GetWorld(), ben.GetWorld()};
		for (int32 index = 0; index < 3; ++index)
		{
			wasLikeDrawing[index] = wasLikeDrawing[index] || IsLikeDrawing(worlds[index]);
		}
	}
	for (int32 index = 0; index < 3; ++index)
	{
		EXPECT_TRUE(wasLikeDrawing[index]) << "at machine " << index;
	}
}
