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
	/** The result stays visible for a while. */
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
	/** A test with an error cannot pass. */
	Error
};

UENUM(BlueprintType, meta = (Bitflags))
enum class EQPGameplayTestFlags : uint8
{
	None = 0,
	/** The test runs together with all other automated tests, without anybody watching. */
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
	/** Origin of the message. By default, the code line or Blueprint function that added it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString Context;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPGameplayTestResult
{
	GENERATED_BODY()

	/** Returns the metadata in one line. Empty if there is none. */
	FString GetMetadataText() const;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPGameplayTestResult TestResult = EQPGameplayTestResult::Undetermined;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FQPGameplayTestMessage> Messages;
	/** Additional data of the test. Copies of the result share this object. */
	TSharedPtr<FJsonObject> Metadata = MakeShared<FJsonObject>();
	/** In seconds. */
	float RunDuration = 0.f;
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnGameplayTestStateChanged, UQPGameplayTest* /* test */);

/**
 * A test in a running game: it builds a factory, observes it frame by frame, and reports the result.
 *
 * Most tests are Blueprint classes, which implement the events below. AQPTestManager creates the tests, and runs each of them once.
 * Everything that a test builds with UQPTestBlueprintFunctionLibrary, or adds with AddTestActor, is removed with the test. Server and game
 * thread only.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPGameplayTest : public UObject
{
	GENERATED_BODY()
public:
	/** World of the test manager that runs the test. */
	UWorld* GetWorld() const override;
	/** The ID consists of the nearest native parent class and the package. */
	FPrimaryAssetId GetPrimaryAssetId() const override;

	// For the test manager

	/** The states have to follow in this order: Running, Finished, Ended. */
	void Internal_TransitionToState(EQPGameplayTestState newState);
	void Internal_Tick(float dt);
	virtual void DrawDebug(UCanvas* canvas);

	/** Test whose event is running at the moment, or null. */
	static UQPGameplayTest* GetCurrentGameplayTest() { return CurrentGameplayTest; }

	// Results

	/**
	 * Adds a message to the test result. If `context` is empty, the message names the code that called this function. `stackOffset` selects
	 * a caller further up the call stack.
	 */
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

	/** Adds an actor that is removed together with the test. */
	UFUNCTION(BlueprintCallable)
	void AddTestActor(AActor* testActor);
	/** Like AddTestActor, but for a building without an actor. */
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

	/** Map for this test. If it is not set, the default map of the test manager is used. Read by the code that starts the test. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UWorld> TestMapOverride;
	/** Format: "?Key=Value?Key". */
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
	/** Called before everything that the test has built is removed. */
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnTestEnded();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_DrawDebug(UCanvas* canvas);

	/** Ends the test. Only the first call has an effect. If the test has added an error message, it fails even if testResult is Passed. */
	UFUNCTION(BlueprintCallable)
	void FinishTest(EQPGameplayTestResult testResult);
	UFUNCTION(BlueprintCallable)
	void AddTestMetadata(const FString& metadataKey, const FString& metadataValue);

	static FString CaptureScriptContext(const FFrame& frame);
	static FString CaptureStackTraceContext(int32 stackOffset);

	/** Shown in logs and on the cheat board. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mDisplayName;
	/** Seconds after which the test has failed. 0 for no limit. */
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
