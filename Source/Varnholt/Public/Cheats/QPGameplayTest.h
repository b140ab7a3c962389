#pragma once

#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Dom/JsonObject.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "QPGameplayTest.generated.h"

class AActor;
class AQPTestManager;
class UCanvas;
class UQPGameplayTest;
struct FFrame;

UENUM(BlueprintType)
enum class EQPGameplayTestState : uint8
{
	None,
	Running,
	/** Its result can be looked at for a while. */
	Finished,
	Ended
};

UENUM(BlueprintType)
enum class EQPGameplayTestResult : uint8
{
	Undetermined,
	Passed,
	Failed,
	TimedOut
};

UENUM(BlueprintType)
enum class EQPGameplayTestMessageLevel : uint8
{
	Info,
	Warning,
	/** What has one cannot pass. */
	Error
};

UENUM(BlueprintType, meta = (Bitflags))
enum class EQPGameplayTestFlags : uint8
{
	None = 0,
	/** Runs with all other tests of the game, without anybody who looks. */
	AutomationTest = 1
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPGameplayTestMessage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPGameplayTestMessageLevel Level = EQPGameplayTestMessageLevel::Info;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText Message;
	/** Where it comes from. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString Context;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPGameplayTestResult
{
	GENERATED_BODY()

	/** In one line; empty when there are none. */
	FString GetMetadataText() const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPGameplayTestResult TestResult = EQPGameplayTestResult::Undetermined;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FQPGameplayTestMessage> Messages;
	/** What the test wants to tell besides. Copies share it. */
	TSharedPtr<FJsonObject> Metadata = MakeShared<FJsonObject>();
	/** Seconds. */
	float RunDuration = 0.f;
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnGameplayTestStateChanged, UQPGameplayTest* /* test */);

/**
 * Tries something out in a running game: builds a factory, looks at it frame by frame, and says how it went.
 *
 * Mostly content, which gives the events below their bodies. AQPTestManager makes tests and runs each one once. What a test builds with
 * UQPTestBlueprintFunctionLibrary, or names with AddTestActor, goes with it. Server, game thread.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPGameplayTest : public UObject
{
	GENERATED_BODY()
public:
	/** The world of the test manager that runs it. */
	UWorld* GetWorld() const override;
	/** The first native class that it comes from, and the package. */
	FPrimaryAssetId GetPrimaryAssetId() const override;

	// For the test manager.

	/** Running, Finished, Ended: one after the other. */
	void Internal_TransitionToState(EQPGameplayTestState newState);
	void Internal_Tick(float dt);
	virtual void DrawDebug(UCanvas* canvas);

	/** The one whose events run at the moment; null outside of them. */
	static UQPGameplayTest* GetCurrentGameplayTest() { return CurrentGameplayTest; }

	// What it finds out.

	/** Without a context, it is the place that calls: then `stackOffset` says how many calls further out. */
	UFUNCTION(BlueprintCallable)
	void AddMessage(EQPGameplayTestMessageLevel messageLevel, const FText& message, const FString& context = FString(),
		int32 stackOffset = 0);
	UFUNCTION(BlueprintCallable)
	void AddInfo(const FText& message, const FString& context = FString(), int32 stackOffset = 0);
	UFUNCTION(BlueprintCallable)
	void AddWarning(const FText& message, const FString& context = FString(), int32 stackOffset = 0);
	UFUNCTION(BlueprintCallable)
	void AddError(const FText& message, const FString& context = FString(), int32 stackOffset = 0);
	bool HasAnyErrorMessagesInLog() const;

	/** It is taken down with the test. */
	UFUNCTION(BlueprintCallable)
	void AddTestActor(AActor* testActor);
	/** The same for a building without an actor. */
	void AddTestRecord(const FLightweightBuildableID& id) { mTestOwnedRecords.Add(id); }
	const TArray<TObjectPtr<AActor>>& GetTestActors() const { return mTestOwnedActors; }
	const TArray<FLightweightBuildableID>& GetTestRecords() const { return mTestOwnedRecords; }
	static void TakeDown(
		const UWorld* world, const TArray<TObjectPtr<AActor>>& actors, const TArray<FLightweightBuildableID>& records);

	const FText& GetDisplayName() const { return mDisplayName; }
	bool HasAllFlags(EQPGameplayTestFlags flags) const { return (GameplayTestFlags & int32(flags)) == int32(flags); }
	UFUNCTION(BlueprintPure)
	EQPGameplayTestState GetGameplayTestState() const { return mTestState; }
	UFUNCTION(BlueprintPure)
	FQPGameplayTestResult GetGameplayTestResult() const { return mTestResult; }
	UFUNCTION(BlueprintPure)
	AQPTestManager* GetTestManager() const;

	FOnGameplayTestStateChanged mOnTestStateChanged;

	/** For whoever starts it: where it wants to run, if not on the test manager's usual map. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UWorld> TestMapOverride;
	/** "?Key=Value?Key" */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FString TestMapOptionsOverride;

protected:
	virtual void OnTestStarted();
	virtual void TickRunningTest(float dt);
	virtual void OnTestFinished();
	virtual void OnTestEnded();

	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnTestStarted();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_TickRunningTest(float dt);
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnTestFinished(const FQPGameplayTestResult& testResult);
	/** What it has built is still there. */
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnTestEnded();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_DrawDebug(UCanvas* canvas);

	/** The first result counts. With an error among the messages nothing passes. */
	UFUNCTION(BlueprintCallable)
	void FinishTest(EQPGameplayTestResult testResult);
	UFUNCTION(BlueprintCallable)
	void AddTestMetadata(const FString& metadataKey, const FString& metadataValue);

	static FString CaptureScriptContext(const FFrame& frame);
	static FString CaptureStackTraceContext(int32 stackOffset);

	/** In logs, and on the cheat board. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mDisplayName;
	/** Seconds until it has failed; 0 for any time that it needs. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mMaximumTestDuration = 60.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly, meta = (Bitmask, BitmaskEnum = "EQPGameplayTestFlags"))
	int32 GameplayTestFlags = 0;
	UPROPERTY(EditAnywhere, Transient)
	TArray<TObjectPtr<AActor>> mTestOwnedActors;

private:
	void KillTestSpawnedActors();
	static FColor GetDebugColorForLevel(EQPGameplayTestMessageLevel level);

	static UQPGameplayTest* CurrentGameplayTest;

	TArray<FLightweightBuildableID> mTestOwnedRecords;
	float mTimeRunning = 0.f;
	float mTimeSinceFinished = 0.f;
	UPROPERTY(EditAnywhere, Transient)
	EQPGameplayTestState mTestState = EQPGameplayTestState::None;
	UPROPERTY(EditAnywhere, Transient)
	FQPGameplayTestResult mTestResult;
};
