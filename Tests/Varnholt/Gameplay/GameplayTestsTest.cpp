#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Cheats/QPGameplayTest.h"
#include "Cheats/QPTestManager.h"
#include "Content/ContentClassBuilder.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerController.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PackageName.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "UObject/WeakObjectPtrTemplates.h"

#include <gtest/gtest.h>

namespace
{
	/** Returns the number of actors of each class. */
	TMap<FString, int32> Count(UWorld* world)
	{
		TMap<FString, int32> counts;
		for (const AActor* const actor : TActorRange<AActor>(world))
		{
			++counts.FindOrAdd(actor->GetClass()->GetName());
		}
		const AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		for (const TSubclassOf<AQPBuildable> type : records.GetBuildableClasses())
		{
			for (const FRuntimeBuildableInstanceData& record : records.GetRecords(type))
			{
				counts.FindOrAdd(type->GetName() + TEXT(" without an actor")) += record.IsValid() ? 1 : 0;
			}
		}
		return counts;
	}
	FString TellChanges(const TMap<FString, int32>& before, const TMap<FString, int32>& after)
	{
		TMap<FString, int32> changes = after;
		for (const auto& [name, count] : before)
		{
			changes.FindOrAdd(name) -= count;
		}
		FString text;
		for (const auto& [name, change] : changes)
		{
			text += change == 0 ? FString() : FString::Printf(TEXT("%s: %+d\n"), *name, change);
		}
		return text;
	}

	FString TellWhy(const FQPGameplayTestResult& result)
	{
		FString text = StaticEnum<EQPGameplayTestResult>()->GetNameStringByValue(int64(result.TestResult));
		for (const FQPGameplayTestMessage& message : result.Messages)
		{
			text += TEXT("\n  ") + message.Message.ToString() + TEXT(" ") + message.Context;
		}
		return text;
	}
}

/** Runs the content's gameplay tests that are marked for automation. The host plays, because many things happen only near players. */
TEST(GameplayTests, PassAndLeaveTheWorldAsItWas)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const TGuardValue<bool> automation(GIsAutomationTesting, true);
	TArray<TSubclassOf<UQPGameplayTest>> tests;
	AQPTestManager::ScanForGameplayTests(EQPGameplayTestFlags::AutomationTest, tests);
	ASSERT_FALSE(tests.IsEmpty());

	// Tests with the same map and options run in one game.
	TMap<FString, TArray<TSubclassOf<UQPGameplayTest>>> byWorld;
	const AQPTestManager* const usual = GetDefault<AQPTestManager>();
	for (const TSubclassOf<UQPGameplayTest> type : tests)
	{
		const UQPGameplayTest* const test = type.GetDefaultObject();
		const bool isUsual = test->TestMapOverride.IsNull();
		const TSoftObjectPtr<UWorld>& map = isUsual ? usual->GetDefaultTestMap() : test->TestMapOverride;
		const FString& options = isUsual ? usual->GetDefaultTestMapOptions() : test->TestMapOptionsOverride;
		byWorld.FindOrAdd(FPackageName::GetShortName(map.GetLongPackageName()) + options).Add(type);
	}
	for (const auto& [url, group] : byWorld)
	{
		FString map = url, options;
		if (url.Split(TEXT("?"), &map, &options))
		{
			options = TEXT("?") + options;
		}
		FNetBench bench({.Map = map, .Options = options, .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false});
		ASSERT_TRUE(bench.StepUntil([&] { return bench.Server.GetController()->GetPawn(); }));
		bench.Step(64);
		AQPTestManager* const manager = AQPTestManager::Get(bench.Server.GetWorld());
		ASSERT_TRUE(manager);
		for (const TSubclassOf<UQPGameplayTest> type : group)
		{
			SCOPED_TRACE(type->GetName());
			const auto run = [&]
			{
				const TMap<FString, int32> before = Count(bench.Server);
				const TWeakObjectPtr<UQPGameplayTest> test = manager->RunGameplayTest(type);
				FQPGameplayTestResult result;
				const auto isOver = [&]
				{
					if (test.IsValid())
					{
						result = test->GetGameplayTestResult();
					}
					return !test.IsValid();
				};
				EXPECT_TRUE(bench.StepUntil(isOver, 600));
				EXPECT_EQ(result.TestResult, EQPGameplayTestResult::Passed) << TellWhy(result);
				// Some effects exist for longer than their owners.
				bench.StepUntil([&] { return TellChanges(before, Count(bench.Server)).IsEmpty(); }, 15);
				return TellChanges(before, Count(bench.Server));
			};
			// The first building of a type may create actors that all later ones share. These stay, so a second run must not add any.
			if (!run().IsEmpty())
			{
				EXPECT_EQ(run(), FString());
			}
		}
	}
}

TEST(GameplayTests, CanBeStartedFromTheConsoleIfCheatsAreAllowed)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("FlatGround"),
		.Options = TEXT("?QPEnableTestManager"),
		.GameInstance = UQPGameInstance::StaticClass(),
		.IsDedicated = false});
	ASSERT_TRUE(bench.StepUntil([&] { return bench.Server.GetController()->GetPawn(); }));
	// The short name is enough, even if the test class is not loaded.
	UnloadContent(TEXT("/Game/Tests/Test_PowerCut"));
	const auto enter = [&]
	{
		bench.Server.GetController()->ConsoleCommand(TEXT("RunGameplayTest Test_PowerCut"));
		TArray<UQPGameplayTest*> tests;
		AQPTestManager::Get(bench.Server.GetWorld())->GetRunningGameplayTests(tests);
		return tests.Num();
	};
	EXPECT_EQ(enter(), 0);
	bench.Server.GetController()->AddCheats(true);
	EXPECT_EQ(enter(), 1);
	EXPECT_EQ(enter(), 2) << "each has room of its own";
	bench.Step(64);
}
