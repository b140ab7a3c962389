#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "BuildingPlayers.h"
#include "Common/QPConstructDisqualifier.h"
#include "Components/SplineComponent.h"
#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPGameState.h"
#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPBuildablePipelineAttachment.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "Power/QPBuildableWire.h"
#include "ProxmeshManager.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Recipes/QPRecipeManager.h"
#include "Resources/QPResourceNodeFrackingCore.h"

#include <gtest/gtest.h>

namespace
{
	/** Ground with all kinds of resources. */
	struct FSite
	{
		FSite()
		{
			Content.WriteGround(
				R"({ "Center": [0, -20000, 0], "X": 20000, "Y": 56000, "Z": 1000 },
				{ "Center": [-5600, 9000, 0], "X": 10000, "Y": 2000, "Z": 1000 })",
				R"("Iron": { "class": "Node_Iron", "location": [0, 3000, 0] },
				"Vent": { "class": "Node_Vent", "location": [0, 4500, 0] },
				"Well": { "class": "Node_Well", "location": [0, 6000, 0] },
				"WellSpot": { "class": "Node_WellSpot", "location": [0, 7300, 0], "mCore": "Well" },
				"Pond": { "class": "QPWaterVolume", "location": [0, 9000, -400],
					"components": {
						"BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 1200, "Y": 1200, "Z": 800 }] } } } } })");
		}

		const FContentFolder Content{TEXT("/Site/")};
	};

	/** Ann builds and dismantles everything that the sample game offers. Ben stands beside her. */
	class FEveryBuilding : private FSite, public FBuildingPlayersTest
	{
	protected:
		/** Two places to click at, for lines. Buildings with a variable height get a second click above each place. */
		struct FAim
		{
			FVector First;
			FVector Second;
		};

		FEveryBuilding() : FBuildingPlayersTest(TEXT("/Site/Ground"))
		{
			AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
			// Behind the open ground: a floor with a wall and a ceiling, and two poles for wires
			Place(Load(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C")), Room + FVector(0, 0, 50));
			Place(Load(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C")), Room + FVector(0, 0, 550));
			Place(Load(TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C")), Room + FVector(400, 0, 100));
			Place(Load(TEXT("/Game/Recipes/Recipe_BuildLowPole.Recipe_BuildLowPole_C")), FVector(0, -900, 0));
			Place(Load(TEXT("/Game/Recipes/Recipe_BuildLowPole.Recipe_BuildLowPole_C")), FVector(0, -1200, 0));
			PlaceTracks();
			Bench.CountCalls(Ann, TEXT("Server_ConstructHologram"), NumRequested);
		}

		/** Places two connected tracks for signals. */
		void PlaceTracks() const
		{
			const TSubclassOf<UQPRecipe> recipe = Load(TEXT("/Game/Railways/Recipe_BuildTrack.Recipe_BuildTrack_C"));
			AQPBuildableRailroadTrack* previous = nullptr;
			for (const FVector& way : {FVector(800, 0, 0), FVector(-800, 0, 0)})
			{
				const FTransform place(Joint - way);
				AQPBuildableRailroadTrack* const track = Bench.Server->SpawnActorDeferred<AQPBuildableRailroadTrack>(
					AQPBuildable::GetBuildableClassFromRecipe(recipe), place);
				track->SetBuiltWithRecipe(recipe);
				*track->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
				if (previous)
				{
					track->GetConnection(1)->AddConnection(previous->GetConnection(1));
				}
				track->FinishSpawning(place);
				previous = track;
			}
		}

		TArray<TSubclassOf<UQPRecipe>> FindBuildingRecipes() const
		{
			TArray<TSubclassOf<UQPRecipe>> recipes;
			AQPRecipeManager::Get(Bench.Server)->GetAllAvailableRecipes(recipes);
			recipes.RemoveAll(
				[](TSubclassOf<UQPRecipe> recipe)
				{
					// Blueprints are left out, because they need a drawing.
					return !AQPBuildable::GetBuildableClassFromRecipe(recipe) ||
						   UQPBuildGunStateBuild::IsBlueprintRecipe(recipe) ||
						   !UQPRecipe::IsProducedIn(recipe, AQPBuildGun::StaticClass());
				});
			return recipes;
		}
		static TSubclassOf<UQPRecipe> Load(const TCHAR* recipe) { return LoadClass<UQPRecipe>(nullptr, recipe); }
		void SendTo(const FVector& place)
		{
			if (FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place) > 100)
			{
				FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place);
				FindOnServer(TEXT("Ben"))->GetPawn()->SetActorLocation(place + FVector(0, 200, 0));
				Bench.Settle();
			}
		}
		FString GetReason() const
		{
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			if (GetPreview(Ann))
			{
				GetPreview(Ann)->GetConstructDisqualifiers(reasons);
			}
			return reasons.IsEmpty() ? FString() : reasons[0]->GetName();
		}
		bool IsSeenByBen(TSubclassOf<UQPRecipe> recipe) const
		{
			for (const AQPHologram* const preview : TActorRange<AQPHologram>(Ben))
			{
				if (preview->GetRecipe() == recipe)
				{
					return true;
				}
			}
			return false;
		}
		/** Each type of drill, well and pump has its own reason, with this prefix. */
		static bool NeedsNode(const FString& reason) { return reason.StartsWith(TEXT("QPCDNeeds")); }
		/** Returns the places to try next, depending on why the preview was refused. */
		TArray<FAim> FindAims(const FString& reason) const
		{
			if (NeedsNode(reason))
			{
				return {{{0, 3000, 0}}, {{0, 4500, 0}}, {{0, 6000, 0}}, {{0, 7300, 0}}, {{0, 9000, 0}}};
			}
			if (reason == TEXT("QPCDWireSnap"))
			{
				return {{{0, -900, 200}, {0, -1200, 200}}};
			}
			if (reason == TEXT("QPCDMustHaveRailRoadTrack"))
			{
				return {{Joint + FVector(-100, 0, 30)}};
			}
			return {{Room + FVector(-390, 0, 100)}, {Room + FVector(0, 0, 100), Room + FVector(300, 0, 100)},
				{Room + FVector(390, 0, 300)}, {Room + FVector(0, 0, 520)}};
		}

		/** Returns true if the building has the same place and size on Ben's client as on the server. */
		bool IsTheSameToBen(AQPBuildable* building) const
		{
			constexpr double Rounding = 1;
			const AQPBuildable* const copy = Bench.FindCopy(Ben, building);
			return copy && copy->GetComponentsBoundingBox().Equals(building->GetComponentsBoundingBox(), Rounding);
		}

		/** Creates a new preview. A recipe that is already selected has to be put away first. */
		void Hold(TSubclassOf<UQPRecipe> recipe)
		{
			if (GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == recipe)
			{
				GetBody(Ann)->HotKeyRecipe(recipe);
				Bench.StepUntil([&] { return !GetPreview(Ann); });
			}
			GetBody(Ann)->HotKeyRecipe(recipe);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == recipe; }, 3));
		}
		/** Tries to build. Returns the reason if the preview was refused, or an empty text. */
		FString Build(TSubclassOf<UQPRecipe> recipe, const FAim& aim)
		{
			SendTo(aim.First * FVector(0, 1, 0) + FVector(-1000, 0, 100));
			Hold(recipe);
			const int32 before = FindPlaces(Bench.Server, recipe).Num();
			const FVector up(0, 0, 190);
			FString reason;
			for (const FVector& place : {aim.First, aim.First + up, aim.Second, aim.Second + up})
			{
				const auto canClick = [&]
				{
					LookAt(Ann, place);
					return GetPreview(Ann) && !GetPreview(Ann)->IsHidden() && GetPreview(Ann)->CanTakeNextBuildStep();
				};
				LookAt(Ann, place);
				Bench.Step(4);
				if (Bench.StepUntil(canClick, 0.25f))
				{
					const int32 numRequested = NumRequested;
					Tap(Ann, EKeys::LeftMouseButton);
					const float timeToBuild = NumRequested > numRequested ? 10.f : 0.25f;
					if (Bench.StepUntil([&] { return FindPlaces(Bench.Server, recipe).Num() > before; }, timeToBuild))
					{
						return FString();
					}
				}
				else if (reason.IsEmpty())
				{
					reason = GetReason();
				}
			}
			return reason.IsEmpty() ? FString(TEXT("no reason")) : reason;
		}

		/** Returns true if the build gun can hit the building from some direction. */
		bool CanBeAimedAt(const AQPBuildable* building) const
		{
			const AProxmeshManager* const instances = AProxmeshManager::GetInstanceManager(Bench.Server);
			const FBox box = (building->GetComponentsBoundingBox() + building->GetActorLocation()).ExpandBy(50);
			for (int32 index = 0; index < 125; ++index)
			{
				const FVector place = box.Min + box.GetSize() * FVector(index % 5, index / 5 % 5, index / 25) / 4;
				for (const FVector& side : {FVector::ForwardVector, FVector::RightVector, FVector::UpVector})
				{
					const FVector way = side * box.GetSize();
					for (const FVector& there : {way, -way})
					{
						FHitResult hit;
						FInstanceHandle instance;
						Bench.Server->LineTraceSingleByChannel(hit, place - there, place + there, BuildGunChannel);
						if (hit.GetActor() == building ||
							(instances->ResolveHit(hit, instance) && instance.GetOwner() == building))
						{
							return true;
						}
					}
				}
			}
			return false;
		}

		/** Expects no two buildings in the same place, and no lines that are too short to be seen. */
		void ExpectNothingTwice(TSubclassOf<UQPRecipe> recipe) const
		{
			const std::string name = TCHAR_TO_UTF8(*recipe->GetName());
			const TArray<FTransform> places = FindPlaces(Bench.Server, recipe);
			for (int32 index = 0; index < places.Num(); ++index)
			{
				const auto isThere = [&](const FTransform& other) { return other.Equals(places[index], 1); };
				EXPECT_EQ(places.IndexOfByPredicate(isThere), index) << name;
			}
			for (const AQPBuildable* const building : FindBuildings(Bench.Server, recipe))
			{
				building->ForEachComponent<USplineComponent>(
					false, [&name](const USplineComponent* line) { EXPECT_GT(line->GetSplineLength(), 50) << name; });
			}
		}

		TArray<FVector> FindAllPlaces(const TArray<TSubclassOf<UQPRecipe>>& recipes) const
		{
			TArray<FVector> all;
			for (const TSubclassOf<UQPRecipe>& recipe : recipes)
			{
				for (const FTransform& place : FindPlaces(Bench.Server, recipe))
				{
					all.Add(place.GetLocation());
				}
			}
			return all;
		}
		/**
		 * Dismantles all buildings except those at these places, including poles that came with a line. The next building needs the room.
		 */
		void TakeDownAllBut(const TArray<FVector>& kept, const TArray<TSubclassOf<UQPRecipe>>& recipes)
		{
			TArray<TSubclassOf<UQPRecipe>> taken;
			for (const TSubclassOf<UQPRecipe>& recipe : recipes)
			{
				for (const FTransform& place : FindPlaces(Bench.Server, recipe))
				{
					if (!kept.Contains(place.GetLocation()))
					{
						TakeDown(recipe, place);
						taken.AddUnique(recipe);
					}
				}
			}
			for (const TSubclassOf<UQPRecipe>& recipe : taken)
			{
				const int32 numLeft = FindPlaces(Bench.Server, recipe).Num();
				EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, recipe).Num() == numLeft; })) << recipe->GetName();
			}
		}

		const FVector Room{1500, 0, 0};
		const FVector Joint{0, -2000, 0};
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
		/** Number of times that Ann's computer has asked the server to build something. */
		int32 NumRequested = 0;
	};
}

/** Additional clicks cost nothing, and the rotation stays the same for the next building. */
TEST_F(FEveryBuilding, CanBeBuiltOnceWithoutWarnings)
{
	constexpr int32 Turn = 90;
	const TArray<TSubclassOf<UQPRecipe>> recipes = FindBuildingRecipes();
	ASSERT_GT(recipes.Num(), 90);
	TArray<FVector> kept = FindAllPlaces(recipes);
	Hold(recipes[0]);
	GetPreview(Ann)->SetScrollRotateValue(Turn);
	FLogCapture log;
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		const std::string name = TCHAR_TO_UTF8(*recipe->GetName());
		FString reason = Build(recipe, {{0, 0, 0}, {700, 0, 0}});
		EXPECT_TRUE(Bench.StepUntil([&] { return IsSeenByBen(recipe); }, 3)) << name << " is not seen by others";
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
		GetPreview(Ann)->GetSupportedBuildModes(modes);
		EXPECT_TRUE(modes.IsEmpty() || modes.Contains(GetBody(Ann)->GetBuildGun()->GetCurrentBuildGunMode().Get()))
			<< name << " has a way to build that the key does not find";
		const bool needsNode = NeedsNode(reason);
		const TArray<FAim> aims = FindAims(reason);
		for (int32 aim = 0; aim < aims.Num() && !reason.IsEmpty(); ++aim)
		{
			reason = Build(recipe, aims[aim]);
		}
		EXPECT_EQ(reason, TEXT("")) << name;
		Bench.Step(8);
		for (AQPBuildable* const building : FindBuildings(Bench.Server, recipe))
		{
			EXPECT_TRUE(building->GetIsLightweightTemporary() || building->IsA<AQPBuildableWire>() ||
						Bench.StepUntil([&] { return CanBeAimedAt(building); }))
				<< name << " can be neither joined nor taken down";
			EXPECT_TRUE(building->GetIsLightweightTemporary() || Bench.StepUntil([&] { return IsTheSameToBen(building); }))
				<< name << " has another place or size for others";
		}
		for (const FLogLine& line : log.GetLines())
		{
			EXPECT_GT(line.Verbosity, ELogVerbosity::Warning) << name << ": " << line.Text;
		}
		EXPECT_EQ(GetPreview(Ann)->GetScrollRotateValue(), Turn) << name;
		for (int32 click = 0; click < 4; ++click)
		{
			Tap(Ann, EKeys::LeftMouseButton);
		}
		Bench.Settle();
		ExpectNothingTwice(recipe);
		if (needsNode)
		{
			// The next building may replace this one or need it. The satellites of a well open once its core has power.
			kept.Append(FindAllPlaces(recipes));
			for (AQPResourceNodeFrackingCore* const well : TActorRange<AQPResourceNodeFrackingCore>(Bench.Server))
			{
				well->Factory_SetSatellitesActive(true);
			}
		}
		TakeDownAllBut(kept, recipes);
		log.Reset();
	}
}

/** Players could not use a machine that stands partly inside another one. */
TEST_F(FEveryBuilding, MachinesCannotBeBuiltInsideOthers)
{
	const FVector place(0, -8000, 0);
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPHologram* const smelter = AQPHologram::SpawnHologramFromRecipe(
		Load(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C")), body, place, body);
	smelter->SetActorHiddenInGame(false);
	int32 numMachines = 0;
	for (const TSubclassOf<UQPRecipe>& recipe : FindBuildingRecipes())
	{
		// Parts of pipes and tubes are left out, because they share their space with the line.
		const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(recipe);
		if (!type->IsChildOf<AQPBuildableFactory>() || type->IsChildOf<AQPBuildablePipelineAttachment>() ||
			type->IsChildOf<AQPBuildablePipeHyperAttachment>() || type->IsChildOf<AQPPipeHyperStart>())
		{
			continue;
		}
		Place(recipe, place);
		AQPBuildable* const machine = FindBuildings(Bench.Server, recipe).Last();
		const FBox solid = machine->GetComponentsBoundingBox();
		smelter->SetActorLocation(FVector(solid.Max.X, solid.GetCenter().Y, place.Z));
		smelter->ResetConstructDisqualifiers();
		smelter->ValidatePlacementAndCost(body->GetInventory());
		TArray<const AActor*> inTheWay;
		smelter->GetThingsInTheWay(inTheWay);
		EXPECT_TRUE(inTheWay.Contains(machine)) << recipe->GetName();
		++numMachines;
		machine->Destroy();
		Bench.Step();
	}
	EXPECT_GT(numMachines, 20);
}

/** A building that cannot be aimed at can neither be used nor dismantled. */
TEST_F(FEveryBuilding, WallSocketsAndBracketsCanBeAimedAt)
{
	for (const TCHAR* const name : {TEXT("/Game/Recipes/Recipe_BuildWallSocket.Recipe_BuildWallSocket_C"),
			 TEXT("/Game/Recipes/Recipe_BuildDoubleWallSocket.Recipe_BuildDoubleWallSocket_C"),
			 TEXT("/Game/Conveyors/Recipe_BuildBeltBracket.Recipe_BuildBeltBracket_C"),
			 TEXT("/Game/Pipes/Recipe_BuildPipeBracket.Recipe_BuildPipeBracket_C")})
	{
		const TSubclassOf<UQPRecipe> recipe = Load(name);
		EXPECT_EQ(Build(recipe, {Room + FVector(390, 0, 300)}), TEXT("")) << recipe->GetName();
		const FVector place = FindPlaces(Bench.Server, recipe)[0].GetLocation();
		LookAt(Ann, place);
		const auto isAimedAt = [&]
		{
			const AActor* const aimed = GetBody(Ann)->GetBuildGun()->GetHitResult().GetActor();
			return aimed && aimed->GetClass() == AQPBuildable::GetBuildableClassFromRecipe(recipe).Get();
		};
		EXPECT_TRUE(Bench.StepUntil(isAimedAt, 1)) << recipe->GetName();
		TakeDown(recipe, FTransform(place));
		Bench.Step(60);
	}
}

/** Players would not find a building that lies inside the floor or the ground. */
TEST_F(FEveryBuilding, IsNotBuriedBelowWallsAndFloors)
{
	const FVector footOfWall = Room + FVector(390, 0, 150);
	const FVector pillar(900, -400, 200);
	Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_Pillar")), pillar);
	Bench.Settle(30);
	const struct
	{
		const TCHAR* Name;
		FVector Aim;
	} cases[] = {{TEXT("HallWall"), footOfWall}, {TEXT("LeaningWall"), footOfWall}, {TEXT("Railing"), footOfWall},
		{TEXT("RisingWalkway"), footOfWall}, {TEXT("RisingWalkway"), Room + FVector(-400, 0, 30)},
		{TEXT("LeaningWall"), Room + FVector(-400, 0, 30)}, {TEXT("Pillar"), pillar - FVector(100, 0, 50)}};
	for (const auto& [name, aim] : cases)
	{
		Hold(LoadSample<UQPRecipe>(TEXT("Building"), *(FString(TEXT("Recipe_")) + name)));
		LookAt(Ann, aim);
		EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann)->GetActorLocation().Z < 1; }, 1)) << FString(name);
		Bench.Step(4);
		EXPECT_FALSE(CanBuild(Ann)) << FString(name) << " at " << GetPreview(Ann)->GetActorLocation();
	}
}
