#include "Blueprints/QPBlueprintSettings.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Components/SplineComponent.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Online/QPChatManager.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Recipes/QPRecipeManager.h"
#include "Storage/QPBuildableStorage.h"
#include "UObject/CoreNet.h"
#include "UObject/Property.h"

// An altered client has to follow the same rules when it builds and dismantles

namespace
{
	class AlteredClientBuildGun : public FBuildingPlayersTest
	{
	protected:
		AlteredClientBuildGun() : FBuildingPlayersTest(TEXT("Camp")), Eve(Join(TEXT("Eve"))) {}

		void Place(const FVector& location)
		{
			FindOnServer(TEXT("Eve"))->GetPawn()->SetActorLocation(location);
			Bench.Settle(32);
		}
		/** Asks the server to dismantle these buildings, and returns how many are gone. */
		int32 TakeDown(const TArray<AQPBuildable*>& buildings)
		{
			struct
			{
				TArray<AActor*> Actors;
				TArray<FDismantleLightweightBundle> Bundles;
			} request;
			// Weak, because a dismantled building may be garbage collected while Settle runs.
			TArray<TWeakObjectPtr<AQPBuildable>> onServer;
			for (AQPBuildable* const building : buildings)
			{
				request.Actors.Add(Bench.FindCopy(Eve, building));
				onServer.Add(building);
			}
			UQPBuildGunState* const state = GetBody(Eve)->GetBuildGun()->GetCurrentState();
			state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_DismantleActors")), &request);
			Bench.Settle();
			return onServer
				.FilterByPredicate([](const TWeakObjectPtr<AQPBuildable>& building)
					{ return !IQPDismantleInterface::IsStillThere(building.Get()); })
				.Num();
		}
		/** Returns the message with which Eve asks the server to build what her preview shows. */
		FConstructHologramMessage Write() const
		{
			AQPHologram* const preview = GetPreview(Eve);
			preview->PreConstructMessageSerialization();
			FNetBitWriter bits(GetBody(Eve)->GetBuildGun()->GetPlayersPackageMap(), 1024);
			FQPPendingConstructionHologramArchive archive(bits, preview);
			preview->SerializeConstructMessage(archive, FNetConstructionID());
			FConstructHologramMessage message;
			message.Recipe = preview->GetRecipe();
			message.NumBits = bits.GetNumBits();
			message.SerializedHologramData.Append(bits.GetData(), int32(bits.GetNumBytes()));
			return message;
		}
		void Send(const FConstructHologramMessage& message) const
		{
			struct
			{
				FNetConstructionID Id;
				FConstructHologramMessage Message;
			} request{{}, message};
			UQPBuildGunState* const state = GetBody(Eve)->GetBuildGun()->GetCurrentState();
			state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_ConstructHologram")), &request);
		}

		FNetMachine& Eve;
	};
}

TEST_F(AlteredClientBuildGun, CannotDismantleManyOrDistantBuildings)
{
	const TArray<AQPBuildable*> buildings = FindAll<AQPBuildable>(Bench.Server);
	AQPBuildable* const container = FindAll<AQPBuildableStorage>(Bench.Server)[0];
	GetBody(Eve)->HotKeyDismantle();
	Bench.Settle(16);
	EXPECT_EQ(TakeDown(buildings), 0) << "so many at once";

	Place(FVector(40000, 40000, 100));
	Bench.FindCopy(Eve, container)->SetIsPendingDismantleRemoval(true);
	EXPECT_EQ(TakeDown({container}), 0) << "from so far away";
	EXPECT_TRUE(Bench.StepUntil([&] { return !Bench.FindCopy(Eve, container)->GetIsPendingDismantleRemoval(); }))
		<< "she hears that it stays";
	// Eve may have selected the building and then walked on.
	Place(container->GetActorLocation() + FVector(30000, 0, 200));
	EXPECT_EQ(TakeDown({container}), 1);
}

TEST_F(AlteredClientBuildGun, CannotBuildAtInvalidPlaces)
{
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	GivePrice(TEXT("Eve"), recipe, 4);
	const int32 before = FindBuildings(Bench.Server, recipe).Num();
	AQPBuildable* const other = Bench.FindCopy(Eve, static_cast<AQPBuildable*>(FindAll<AQPBuildableStorage>(Bench.Server)[0]));
	GetBody(Eve)->HotKeyRecipe(recipe);
	LookAt(Eve, FVector(600, 900, 0));
	const auto build = [&](const FVector& offset)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return CanBuild(Eve); }));
		AQPHologram* const preview = GetPreview(Eve);
		if (!offset.IsZero())
		{
			preview->SetActorLocation(preview->GetActorLocation() + offset);
			const FProperty* const snapped = preview->GetClass()->FindPropertyByName(TEXT("mSnappedBuilding"));
			static_cast<const FObjectPropertyBase*>(snapped)->SetObjectPropertyValue_InContainer(preview, other);
		}
		UQPBuildGunState* const state = GetBody(Eve)->GetBuildGun()->GetCurrentState();
		state->PrimaryFire();
		state->PrimaryFireRelease();
		Bench.Settle(32);
		return FindBuildings(Bench.Server, recipe).Num() - before;
	};
	EXPECT_EQ(build(FVector(0, 0, 3000)), 0) << "in the air";
	EXPECT_EQ(build(FVector(45000, 0, 0)), 0) << "far away";
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Eve); }));
	const FVector above = other->GetComponentsBoundingBox(true).GetCenter() + FVector(0, 0, 1000);
	EXPECT_EQ(build(above - GetPreview(Eve)->GetActorLocation()), 0) << "in the air above another";
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Eve); }));
	const FVector inside = other->GetActorLocation() + FVector(50, 0, 0);
	EXPECT_EQ(build(inside - GetPreview(Eve)->GetActorLocation()), 0) << "inside another";
	EXPECT_EQ(build(FVector::ZeroVector), 1);
}

TEST_F(AlteredClientBuildGun, CannotReplaceDistantBuildings)
{
	const TSubclassOf<UQPRecipe> small = FindRecipe(TEXT("Recipe_BuildSmallPowerSwitch"));
	const TSubclassOf<UQPRecipe> large = FindRecipe(TEXT("Recipe_BuildPowerSwitch"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(small);
	GivePrice(TEXT("Eve"), small);
	FBuildingPlayersTest::Place(large, FVector(30000, 30000, 0));
	AQPBuildable* const other = FindBuildings(Bench.Server, large).Last();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Eve, other); }));
	GetBody(Eve)->HotKeyRecipe(small);
	LookAt(Eve, FVector(600, 900, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Eve); }));
	AQPHologram* const preview = GetPreview(Eve);
	static_cast<const FObjectPropertyBase*>(preview->GetClass()->FindPropertyByName(TEXT("mUpgradeTarget")))
		->SetObjectPropertyValue_InContainer(preview, Bench.FindCopy(Eve, other));
	GetBody(Eve)->GetBuildGun()->GetCurrentState()->PrimaryFire();
	Bench.Settle(32);
	EXPECT_FALSE(other->GetIsDismantled());
}

TEST_F(AlteredClientBuildGun, CannotOverloadTheServerWithBuildRequests)
{
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	GivePrice(TEXT("Eve"), recipe, 4);
	const int32 before = FindBuildings(Bench.Server, recipe).Num();
	GetBody(Eve)->HotKeyRecipe(recipe);
	LookAt(Eve, FVector(600, 900, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Eve); }));
	AQPHologram* const preview = GetPreview(Eve);
	const FConstructHologramMessage usual = Write();
	for (int32 index = 0; index < 240; ++index)
	{
		AQPHologram::SpawnChildHologramFromRecipe(
			preview, FName(TEXT("More"), index + 1), recipe, preview->GetOwner(), FVector(0, 0, 3000));
	}
	const FConstructHologramMessage large = Write();
	// On a bad connection, the last message may arrive so late that the server accepts it.
	Bench.Network.SetConditions({});
	for (int32 count = 0; count < 3; ++count)
	{
		Send(large);
	}
	Send(usual);
	Bench.Step(64);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), before) << "too much at once";
	TArray<FChatMessageStruct> heard;
	AQPChatManager::Get(Eve)->GetReceivedChatMessages(heard);
	EXPECT_TRUE(heard.ContainsByPredicate(
		[](const FChatMessageStruct& message) { return message.MessageString.Contains(TEXT("too many things at once")); }));
	Send(usual);
	Bench.Step(32);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), before + 1) << "and a moment later like everybody";
}

/** The server searches for buildings around the preview. Near the largest numbers, this search never ended. */
TEST_F(AlteredClientBuildGun, CannotNudgePreviewsOutOfTheWorld)
{
	constexpr double EdgeOfNumbers = 2147483647. * 3000. + 1500.;
	GetBody(Eve)->HotKeyRecipe(FindRecipe(TEXT("Recipe_BuildSmallContainer")));
	LookAt(Eve, FVector(600, 900, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) && !GetPreview(Eve)->IsHidden(); }));
	UQPBuildGunState* const state = GetBody(Eve)->GetBuildGun()->GetCurrentState();
	state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_ToggleHologramPositionLock")), nullptr);
	FVector offset(EdgeOfNumbers, 0, 0);
	state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_UpdateNudgeOffset")), &offset);
	Bench.Settle();
	const AQPBuildGun* const gun = FindOnServer(TEXT("Eve"))->GetPawn<AQPCharacterPlayer>()->GetBuildGun();
	const AQPHologram* const preview = Cast<UQPBuildGunStateBuild>(gun->GetCurrentState())->GetHologram();
	EXPECT_TRUE(preview->IsHologramLocked());
	EXPECT_LT(preview->GetActorLocation().Size(), 10000);
}

/** The server checks all parts before it builds the first one. So both drills would find the deposit free. */
TEST_F(AlteredClientBuildGun, CannotPutTwoDrillsOnOneDeposit)
{
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildGroundDrill"));
	GivePrice(TEXT("Eve"), recipe, 2);
	const int32 before = FindBuildings(Bench.Server, recipe).Num();
	const FVector deposit(-2500, -1000, 0);
	Place(deposit + FVector(600, 0, 100));
	GetBody(Eve)->HotKeyRecipe(recipe);
	const auto canBuild = [&]
	{
		LookAt(Eve, deposit);
		return CanBuild(Eve);
	};
	ASSERT_TRUE(Bench.StepUntil(canBuild));
	AQPHologram* const preview = GetPreview(Eve);
	const FConstructHologramMessage usual = Write();
	AQPHologram* const second = AQPHologram::SpawnChildHologramFromRecipe(
		preview, TEXT("More"), recipe, preview->GetOwner(), preview->GetActorLocation());
	const FProperty* const resource = preview->GetClass()->FindPropertyByName(TEXT("mSnappedExtractableResource"));
	resource->CopyCompleteValue(resource->ContainerPtrToValuePtr<void>(second), resource->ContainerPtrToValuePtr<void>(preview));
	Send(Write());
	Bench.Settle(32);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), before);
	Send(usual);
	Bench.Settle(32);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), before + 1);
}

/** Valves, for example, are built into pipes, and tubes are another kind of line. */
TEST_F(AlteredClientBuildGun, CannotPutPartsOfPipesIntoTubes)
{
	const FVector start(600, 900, 300);
	const FVector way(800, 0, 0);
	AQPBuildablePipeHyper* const tube = Bench.Server->SpawnActorDeferred<AQPBuildablePipeHyper>(
		LoadSample<AQPBuildablePipeHyper>(TEXT("Pipes/Build_Tube")), FTransform(start));
	*tube->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	tube->FinishSpawning(FTransform(start));
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipeCross"));
	const int32 before = FindBuildings(Bench.Server, recipe).Num();
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(recipe);
	GivePrice(TEXT("Eve"), recipe);
	GetBody(Eve)->HotKeyRecipe(recipe);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) && Bench.FindCopy(Eve, tube); }));
	AQPHologram* const preview = GetPreview(Eve);
	preview->SetActorLocation(start + way / 2);
	const auto findMember = [preview](const TCHAR* name) { return preview->GetClass()->FindPropertyByName(name); };
	static_cast<const FObjectPropertyBase*>(findMember(TEXT("mSnappedPipe")))
		->SetObjectPropertyValue_InContainer(preview, Bench.FindCopy(Eve, tube));
	*findMember(TEXT("mSnappedPipeOffset"))->ContainerPtrToValuePtr<float>(preview) = float(way.X / 2);
	Send(Write());
	Bench.Settle(32);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), before);
}

/** The server would load the selected blueprint once for each part. */
TEST_F(AlteredClientBuildGun, IsDisconnectedForBlueprintsAsParts)
{
	const TSubclassOf<UQPRecipe> blueprint = UQPBlueprintSettings::Get()->mBlueprintRecipeClass.LoadSynchronous();
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(blueprint);
	GetBody(Eve)->HotKeyRecipe(FindRecipe(TEXT("Recipe_BuildSmallContainer")));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) != nullptr; }));
	AQPHologram* const preview = GetPreview(Eve);
	AQPHologram::SpawnChildHologramFromRecipe(preview, TEXT("More"), blueprint, preview->GetOwner(), FVector::ZeroVector);
	Send(Write());
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Eve")); }));
}

/** Nothing may use the impossible values, not even while the player is disconnected and the build gun is put away. */
TEST_F(AlteredClientBuildGun, IsDisconnectedForImpossibleValues)
{
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipe"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(recipe);
	GetBody(Eve)->HotKeyRecipe(recipe);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) != nullptr; }));
	AQPHologram* const preview = GetPreview(Eve);
	const FProperty* const holes = preview->GetClass()->FindPropertyByName(TEXT("mSnappedPassthroughs"));
	FScriptArrayHelper ends(static_cast<const FArrayProperty*>(holes), holes->ContainerPtrToValuePtr<void>(preview));
	ends.Resize(0);
	const FConstructHologramMessage message = Write();
	ends.Resize(2);
	Send(message);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Eve")); }));
}

/** A line that leads to and fro between distant points would cost the server seconds. */
TEST_F(AlteredClientBuildGun, IsDisconnectedForEndlessBelts)
{
	GetBody(Eve)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSlowBelt")));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) != nullptr; }));
	AQPHologram* const preview = GetPreview(Eve);
	const FProperty* const line = preview->GetClass()->FindPropertyByName(TEXT("mSplineData"));
	TArray<FSplinePointData>& points = *line->ContainerPtrToValuePtr<TArray<FSplinePointData>>(preview);
	const TArray<FSplinePointData> usual = points;
	points.SetNum(100);
	for (int32 index = 0; index < points.Num(); ++index)
	{
		points[index].Location = FVector(index % 2 * 90000, 0, 0);
	}
	const FConstructHologramMessage message = Write();
	points = usual;
	Send(message);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Eve")); }));
}

/** Each road may need thousands of meshes. */
TEST_F(AlteredClientBuildGun, IsDisconnectedForRoadsAsParts)
{
	const TSubclassOf<UQPRecipe> road = LoadSample<UQPRecipe>(TEXT("Building/Recipe_Road"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(road);
	GetBody(Eve)->HotKeyRecipe(FindRecipe(TEXT("Recipe_BuildSmallContainer")));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Eve) != nullptr; }));
	AQPHologram* const preview = GetPreview(Eve);
	AQPHologram::SpawnChildHologramFromRecipe(preview, TEXT("More"), road, preview->GetOwner(), FVector::ZeroVector);
	Send(Write());
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Eve")); }));
}
