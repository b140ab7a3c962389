#include "Buildables/QPDismantleInterface.h"
#include "Core/TestHooks.h"
#include "Dom/JsonObject.h"
#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "HAL/FileManager.h"
#include "HttpModule.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreDelegates.h"
#include "Misc/FileHelper.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/Paths.h"
#include "Online/QPNetworkLibrary.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Serialization/JsonSerializer.h"
#include "Storage/QPCrate.h"
#include "TemporaryFolder.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	class DeveloperTools : public FJoinedPlayersTest
	{
	protected:
		~DeveloperTools() override
		{
			FHttpModule::Get().SetResponder(nullptr);
			SetEndpoint(TEXT(""));
		}

		static void SetEndpoint(const TCHAR* address)
		{
			GConfig->SetString(TEXT("/Script/Varnholt.QPNetworkLibrary"), TEXT("mFeedbackEndpoint"), address, GGameIni);
			GetMutableDefault<UQPNetworkLibrary>()->ReloadConfig();
		}
	};
}

TEST_F(DeveloperTools, SubmitPlayerFeedback)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FLogCapture log;
	const auto submit = [&](APlayerController* player)
	{ return UQPNetworkLibrary::SubmitFeedback({.isQuellmoor = true, .typeOfFeedback = TEXT("Bug")}, player); };
	TArray<FString> sent;
	FHttpModule::Get().SetResponder(
		[&sent](const IHttpRequest& request)
		{
			sent.Add(request.GetURL() + TEXT(" ") + request.GetContentAsString());
			return FHttpModule::MakeResponse(200, TEXT(""));
		});
	EXPECT_FALSE(submit(nullptr));
	EXPECT_FALSE(submit(GetController(ann))) << "nobody would hear of it";
	EXPECT_EQ(log.Count(TEXT("when submitting feedback")), 2);
	SetEndpoint(TEXT("http://localhost/feedback"));
	EXPECT_TRUE(submit(GetController(ann)));
	EXPECT_FALSE(GetController(ann)->CheatManager) << "it was for a moment only";
	FHttpModule::WaitForAnswers();
	Bench.Step();
	ASSERT_EQ(sent.Num(), 1);
	EXPECT_TRUE(sent[0].StartsWith(TEXT("http://localhost/feedback {\"gameversion\":\"")));
	EXPECT_TRUE(sent[0].Contains(TEXT("\"steamid\":\"no epic ID\",\"worldlocationdata\":\"BugItGo ")));
	EXPECT_TRUE(sent[0].EndsWith(TEXT(",\"is_quellmoor\":true,\"type_of_feedback\":\"Bug\",\"body\":\"\"}")));
}

TEST_F(DeveloperTools, RecordGraphicsMemoryOverTime)
{
	const FTemporarySavedDir saved;
	UWorld* const world = Bench.Server;
	int32 frame = 0;
	const FDelegateHandle resources = FCoreDelegates::OnGetGraphicsResources.AddLambda(
		[&frame](TArray<FGraphicsResource>& out)
		{
			out.Add({TEXT("Ground"), TEXT("Texture"), 2 << 20});
			out.Add({TEXT("ground"), TEXT("Texture"), 1 << 20});
			if (frame++ != 1)
			{
				out.Add({TEXT("Sky"), TEXT("Texture"), 1 << 19});
			}
		});
	const FLogCapture log;
	GEngine->Exec(world, TEXT("ZRT.rhi.DumpResourceMemory.Start"), *GLog);
	GEngine->Exec(world, TEXT("ZRT.rhi.DumpResourceMemory.Start"), *GLog);
	Bench.Step(2);
	GEngine->Exec(world, TEXT("ZRT.rhi.DumpResourceMemory.Stop"), *GLog);
	EXPECT_TRUE(log.Contains(TEXT("Capture depth is 3")));
	Bench.Step(2);
	FCoreDelegates::OnGetGraphicsResources.Remove(resources);
	TArray<FString> files;
	IFileManager::Get().FindFiles(files, *FPaths::ProfilingDir(), TEXT("csv"));
	ASSERT_EQ(files.Num(), 1);
	FString table;
	FFileHelper::LoadFileToString(table, *(FPaths::ProfilingDir() / files[0]));
	EXPECT_EQ(table, TEXT("Ground,2.000,2.000,2.000\nSky,0.500,0.500\n"));

	// A capture that starts in the same frame in which another one was stopped does not continue that one.
	for (const TCHAR* const command : {TEXT("Start"), TEXT("Stop"), TEXT("Start")})
	{
		GEngine->Exec(world, *(FString(TEXT("ZRT.rhi.DumpResourceMemory.")) + command), *GLog);
	}
	Bench.Step(2);
	GEngine->Exec(world, TEXT("ZRT.rhi.DumpResourceMemory.Stop"), *GLog);
	EXPECT_EQ(log.Count(TEXT("Capture depth is 3")), 2);
	Bench.Step(2);
}

TEST_F(DeveloperTools, RefundVehiclesThatFellThroughTheWorld)
{
	FNetBench home({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false});
	ASSERT_TRUE(home.StepUntil([&] { return home.Server.GetController()->GetPawn(); }));
	const FVector place = home.Server.GetController()->GetPawn()->GetActorLocation();
	const auto addTruck = [&](const FVector& offset)
	{
		AQPWheeledVehicle* const truck = home.Server->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), place + offset, FRotator::ZeroRotator);
		truck->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildTruck")));
		truck->GetStorageInventory()->AddStack(FInventoryStack(9, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
		return truck;
	};
	const AQPWheeledVehicle* const lost = addTruck({1000, 0, -5100});
	const AQPWheeledVehicle* const below = addTruck({2000, 0, -4900});
	const AQPWheeledVehicle* const away = addTruck({10000, 0, -5100});
	home.Server.GetController()->ConsoleCommand(TEXT("DismantleVehiclesUnderWorld"));
	EXPECT_FALSE(lost->GetActorEnableCollision());
	EXPECT_TRUE(below->GetActorEnableCollision() && away->GetActorEnableCollision());
	const auto countPlates = [&]
	{
		int32 count = 0;
		for (const AQPCrate* const crate : TActorRange<AQPCrate>(home.Server))
		{
			count += crate->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")));
		}
		return count;
	};
	const int32 numPlates = countPlates();
	EXPECT_EQ(numPlates, 9 + 20) << "what was in it, and what it cost";
	home.Server.GetController()->ConsoleCommand(TEXT("DismantleVehiclesUnderWorld"));
	EXPECT_EQ(countPlates(), numPlates) << "each is paid for once";
}

TEST_F(DeveloperTools, MaterialLookupIsSafeBeforeRecipesArrive)
{
	FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return ann.GetWorld() && Bench.GetConnection(ann); }));
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(Bench.Server.GetWorld());
	Bench.HoldActor(ann, recipes);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann); }));
	const FLogCapture log;
	const auto type = [&]
	{
		GetController(ann)->ConsoleCommand(TEXT("MaterialLookup Wire"));
		GetController(ann)->ConsoleCommand(TEXT("MaterialFlowAnalysis Wire"));
	};
	type();
	EXPECT_FALSE(log.Contains(TEXT("MATERIAL LOOKUP")) || log.Contains(TEXT("MFA RESULT")));
	Bench.HoldActor(ann, recipes, false);
	ASSERT_TRUE(Bench.StepUntil([&] { return AQPRecipeManager::Get(ann.GetWorld()); }));
	type();
	EXPECT_TRUE(log.Contains(TEXT("MATERIAL LOOKUP")) && log.Contains(TEXT("MFA RESULT")));
}
