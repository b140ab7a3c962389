#include "Cheats/QPGameplayTest.h"

#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Cheats/QPTestManager.h"
#include "Engine/Canvas.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformStackWalk.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PackageName.h"
#include "Policies/CondensedJsonPrintPolicy.h"
#include "Serialization/JsonSerializer.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"
#include "UObject/Script.h"

static TAutoConsoleVariable<float> FinishDelay(TEXT("QPTestManager.GameplayTestFinishDelay"), 3.f,
	TEXT("Amount of time to wait until transitioning test from Finished state to Ended state. Can be used to view the results of "
		 "the "
		 "test before it is discarded. Ignored on Build Machines and when running Automation Tests."));

UQPGameplayTest* UQPGameplayTest::CurrentGameplayTest = nullptr;

FString FQPGameplayTestResult::GetMetadataText() const
{
	FString text;
	if (Metadata)
	{
		FJsonSerializer::Serialize(
			Metadata.ToSharedRef(), TJsonWriterFactory<TCHAR, TCondensedJsonPrintPolicy<TCHAR>>::Create(&text));
	}
	return text;
}

UWorld* UQPGameplayTest::GetWorld() const
{
	return IsTemplate() ? nullptr : GetOuter()->GetWorld();
}

AQPTestManager* UQPGameplayTest::GetTestManager() const
{
	return Cast<AQPTestManager>(GetOuter());
}

FPrimaryAssetId UQPGameplayTest::GetPrimaryAssetId() const
{
	const UClass* native = GetClass();
	while (!native->IsNative())
	{
		native = native->GetSuperClass();
	}
	return FPrimaryAssetId(native->GetFName(), *FPackageName::GetShortName(GetOutermost()->GetName()));
}

// States of a test

void UQPGameplayTest::Internal_TransitionToState(EQPGameplayTestState newState)
{
	check(IsInGameThread());
	switch (newState)
	{
	case EQPGameplayTestState::Running:
		check(mTestState == EQPGameplayTestState::None);
		mTestState = newState;
		OnTestStarted();
		break;
	case EQPGameplayTestState::Finished:
		check(mTestState == EQPGameplayTestState::Running);
		mTestState = newState;
		OnTestFinished();
		break;
	case EQPGameplayTestState::Ended:
		check(mTestState == EQPGameplayTestState::Finished);
		mTestState = newState;
		OnTestEnded();
		break;
	case EQPGameplayTestState::None:
		break;
	}
	mOnTestStateChanged.Broadcast(this);
}

void UQPGameplayTest::Internal_Tick(float dt)
{
	check(IsInGameThread());
	if (mTestState == EQPGameplayTestState::Running)
	{
		TickRunningTest(dt);
	}
	else if (mTestState == EQPGameplayTestState::Finished)
	{
		mTimeSinceFinished += dt;
		if (GIsBuildMachine || GIsAutomationTesting || mTimeSinceFinished >= FinishDelay.GetValueOnGameThread())
		{
			Internal_TransitionToState(EQPGameplayTestState::Ended);
		}
	}
}

void UQPGameplayTest::OnTestStarted()
{
	const TGuardValue<UQPGameplayTest*> current(CurrentGameplayTest, this);
	mTimeRunning = 0.f;
	// Otherwise, all tests of a class would share the metadata of the class default object.
	mTestResult.Metadata = MakeShared<FJsonObject>();
	K2_OnTestStarted();
}

void UQPGameplayTest::TickRunningTest(float dt)
{
	const TGuardValue<UQPGameplayTest*> current(CurrentGameplayTest, this);
	K2_TickRunningTest(dt);
	mTimeRunning += dt;
	if (mTestState == EQPGameplayTestState::Running && mMaximumTestDuration > 0.f && mTimeRunning >= mMaximumTestDuration)
	{
		AddMessage(EQPGameplayTestMessageLevel::Error,
			FText::FromString(FString::Printf(TEXT("Test timed out after %.2f seconds"), mMaximumTestDuration)), FString(), 1);
		FinishTest(EQPGameplayTestResult::TimedOut);
	}
}

void UQPGameplayTest::FinishTest(EQPGameplayTestResult testResult)
{
	if (mTestState == EQPGameplayTestState::Running)
	{
		const bool isWrong = testResult == EQPGameplayTestResult::Passed && HasAnyErrorMessagesInLog();
		mTestResult.RunDuration = mTimeRunning;
		mTestResult.TestResult = isWrong ? EQPGameplayTestResult::Failed : testResult;
		Internal_TransitionToState(EQPGameplayTestState::Finished);
	}
}

void UQPGameplayTest::OnTestFinished()
{
	const TGuardValue<UQPGameplayTest*> current(CurrentGameplayTest, this);
	AddTestMetadata(TEXT("TestDuration"), FString::Printf(TEXT("%.2f"), mTimeRunning));
	AddTestMetadata(TEXT("ActorsSpawned"), LexToString(mTestOwnedActors.Num()));
	K2_OnTestFinished(mTestResult);
}

void UQPGameplayTest::OnTestEnded()
{
	const TGuardValue<UQPGameplayTest*> current(CurrentGameplayTest, this);
	K2_OnTestEnded();
	KillTestSpawnedActors();
}

// Actors that the test has created

void UQPGameplayTest::AddTestActor(AActor* testActor)
{
	if (testActor)
	{
		mTestOwnedActors.Add(testActor);
	}
}

void UQPGameplayTest::KillTestSpawnedActors()
{
	TakeDown(GetWorld(), mTestOwnedActors, mTestOwnedRecords);
	mTestOwnedActors.Empty();
	mTestOwnedRecords.Empty();
}

void UQPGameplayTest::TakeDown(
	const UWorld* world, const TArray<TObjectPtr<AActor>>& actors, const TArray<FLightweightBuildableID>& records)
{
	for (AActor* const actor : actors)
	{
		if (IsValid(actor) && actor->Implements<UQPDismantleInterface>())
		{
			IQPDismantleInterface::Execute_Dismantle(actor);
		}
		if (IsValid(actor))
		{
			actor->Destroy();
		}
	}
	for (const FLightweightBuildableID& id : records)
	{
		AQPLightweightBuildableSubsystem::Get(world)->RemoveByInstanceIndex(id.BuildableClass, id.RuntimeIndex);
	}
}

// Results

// The caller is identified by its position on the call stack, so each of these functions must have a stack frame of its own.

[[clang::disable_tail_calls]] void UQPGameplayTest::AddInfo(const FText& message, const FString& context, int32 stackOffset)
{
	AddMessage(EQPGameplayTestMessageLevel::Info, message, context, stackOffset + 1);
}

[[clang::disable_tail_calls]] void UQPGameplayTest::AddWarning(const FText& message, const FString& context, int32 stackOffset)
{
	AddMessage(EQPGameplayTestMessageLevel::Warning, message, context, stackOffset + 1);
}

[[clang::disable_tail_calls]] void UQPGameplayTest::AddError(const FText& message, const FString& context, int32 stackOffset)
{
	AddMessage(EQPGameplayTestMessageLevel::Error, message, context, stackOffset + 1);
}

void UQPGameplayTest::AddMessage(
	EQPGameplayTestMessageLevel messageLevel, const FText& message, const FString& context, int32 stackOffset)
{
	const FFrame* const script = FFrame::GetCurrent();
	FString place = context;
	if (place.IsEmpty())
	{
		place = script && script->Object == this ? CaptureScriptContext(*script) : CaptureStackTraceContext(stackOffset);
	}
	mTestResult.Messages.Add({messageLevel, message, MoveTemp(place)});
}

FString UQPGameplayTest::CaptureScriptContext(const FFrame& frame)
{
	return FString::Printf(TEXT("[Script: %s]"), *frame.Node->GetPathName());
}

FString UQPGameplayTest::CaptureStackTraceContext(int32 stackOffset)
{
	const TArray<FProgramCounterSymbolInfo> stack = FPlatformStackWalk::GetStack(stackOffset + 1, 1);
	return stack.IsEmpty() ? FString(TEXT("[Native: Unknown:1]"))
						   : FString::Printf(TEXT("[Native: %hs:%d]"), stack[0].Filename, stack[0].LineNumber);
}

bool UQPGameplayTest::HasAnyErrorMessagesInLog() const
{
	return mTestResult.Messages.ContainsByPredicate(
		[](const FQPGameplayTestMessage& message) { return message.Level == EQPGameplayTestMessageLevel::Error; });
}

void UQPGameplayTest::AddTestMetadata(const FString& metadataKey, const FString& metadataValue)
{
	if (mTestResult.Metadata)
	{
		mTestResult.Metadata->SetStringField(metadataKey, metadataValue);
	}
}

// Debug display

FColor UQPGameplayTest::GetDebugColorForLevel(EQPGameplayTestMessageLevel level)
{
	constexpr FColor Silver(189, 195, 199);
	return level == EQPGameplayTestMessageLevel::Info      ? Silver
		   : level == EQPGameplayTestMessageLevel::Warning ? FColor::Yellow
														   : FColor::Red;
}

void UQPGameplayTest::DrawDebug(UCanvas* canvas)
{
	constexpr float Inner = 5.f;
	constexpr float Innermost = 10.f;
	const TGuardValue<UQPGameplayTest*> current(CurrentGameplayTest, this);
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	const FColor color = FColor::MakeRandomSeededColor(int32(GetUniqueID()));
	lines.SetDrawColor(color);
	lines.DrawString(FString::Printf(TEXT("%s (%s)"), *mDisplayName.ToString(), *GetClass()->GetName()));
	lines.DrawString(
		FString::Printf(TEXT("State: %s"), *StaticEnum<EQPGameplayTestState>()->GetNameStringByValue(int64(mTestState))), Inner);
	lines.DrawString(FString::Printf(TEXT("Time: %.2f/%.2f s"), mTimeRunning, mMaximumTestDuration), Inner);
	for (const FQPGameplayTestMessage& message : mTestResult.Messages)
	{
		lines.SetDrawColor(GetDebugColorForLevel(message.Level));
		lines.DrawString(FString::Printf(TEXT("%s %s"), *message.Message.ToString(), *message.Context), Innermost);
	}
	lines.SetDrawColor(color);
	if (mTestState == EQPGameplayTestState::Finished)
	{
		lines.DrawString(FString::Printf(TEXT("Test Result: %s (took %.2fs)"),
							 *StaticEnum<EQPGameplayTestResult>()->GetNameStringByValue(int64(mTestResult.TestResult)),
							 mTestResult.RunDuration),
			Inner);
		lines.DrawString(mTestResult.GetMetadataText(), Inner);
	}
	K2_DrawDebug(canvas);
}
