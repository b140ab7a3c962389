#pragma once

// What the frame, the network and travel are written in: tick functions, URLs, net modes and failures.

#include "CoreMinimal.h"
#include "Async/TaskGraphInterfaces.h"
#include "UObject/ObjectMacros.h"
#include "UObject/WeakObjectPtr.h"
#include "EngineBaseTypes.generated.h"

class AActor;
class UActorComponent;
class ULevel;

/** The steps of a frame, in their order. One ends before the next begins. */
UENUM()
enum ETickingGroup : int
{
	/** The default: circuits, pipes and trains are done before the factory begins. */
	TG_PrePhysics,
	TG_StartPhysics,
	/** The factory pass, alone. */
	TG_DuringPhysics,
	TG_EndPhysics,
	TG_PostPhysics,
	/** After timers and latent actions. */
	TG_PostUpdateWork,
	TG_LastDemotable,
	TG_MAX
};

/** What a frame does for a level; handed through to each tick. */
enum ELevelTick : int
{
	LEVELTICK_TimeOnly,
	LEVELTICK_ViewportsOnly,
	LEVELTICK_All,
	LEVELTICK_PauseTick
};

/**
 * One thing that runs once a frame, or less often. Owned by an actor, a component or any other object.
 *
 * Copying takes the settings over and leaves the registration behind. One that is never registered is legal.
 */
USTRUCT()
struct ENGINE_API FTickFunction
{
	GENERATED_BODY()

	FTickFunction() = default;
	FTickFunction(const FTickFunction& other);
	FTickFunction& operator=(const FTickFunction& other);
	virtual ~FTickFunction();

	/** Enters the level's world. Does nothing when registered already or when it can never tick. */
	void RegisterTickFunction(ULevel* level);
	void UnRegisterTickFunction();
	bool IsTickFunctionRegistered() const { return Schedule != nullptr; }

	/** Legal before registration too; what is said here goes before `bStartWithTickEnabled`. */
	void SetTickFunctionEnable(bool enable);
	bool IsTickFunctionEnabled() const { return bEnabledByCall ? bEnabled : bStartWithTickEnabled; }

	/** Runs this one after the other within a frame, in a later group if need be. The other may go away. */
	void AddPrerequisite(UObject* owner, FTickFunction& function);
	void RemovePrerequisite(UObject* owner, FTickFunction& function);

	virtual void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent);
	/** Names the owner in logs. */
	virtual FString DiagnosticMessage();

	UPROPERTY()
	TEnumAsByte<ETickingGroup> TickGroup = TG_PrePhysics;
	UPROPERTY()
	uint8 bTickEvenWhenPaused : 1 = false;
	UPROPERTY()
	uint8 bCanEverTick : 1 = false;
	UPROPERTY()
	uint8 bStartWithTickEnabled : 1 = true;
	UPROPERTY()
	uint8 bAllowTickOnDedicatedServer : 1 = true;
	/** A wish only: every tick runs on the game thread. */
	uint8 bRunOnAnyThread : 1 = false;
	/** Seconds between two ticks, 0 = every frame. A plain value that any thread may write; it counts from the next tick on. */
	UPROPERTY()
	float TickInterval = 0.f;

private:
	friend class FTickSchedule;

	struct FPrerequisite
	{
		TWeakObjectPtr<UObject> Owner;
		FTickFunction* Function;
	};

	uint8 bEnabledByCall : 1 = false;
	uint8 bEnabled : 1 = false;
	/** The list it stands in, and where; nowhere while it is disabled. */
	uint8 ScheduledGroup = 0;
	int32 Slot = INDEX_NONE;
	class FTickSchedule* Schedule = nullptr;
	/** On the schedule's clock. */
	double LastTickTime = 0;
	uint64 LastTickFrame = 0;
	TArray<FPrerequisite> Prerequisites;
};

/** Ticks an actor. */
USTRUCT()
struct ENGINE_API FActorTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	AActor* Target = nullptr;
};

/** Ticks a component, whether or not its actor ticks. */
USTRUCT()
struct ENGINE_API FActorComponentTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	UActorComponent* Target = nullptr;
};

/** Logs print the identifier or the number. */
enum ENetMode : int
{
	NM_Standalone,
	NM_DedicatedServer,
	NM_ListenServer,
	/** This and beyond it: a client. */
	NM_Client,
	NM_MAX
};

ENGINE_API const TCHAR* ToString(ENetMode mode);

namespace ENetworkFailure
{
	enum Type
	{
		NetDriverAlreadyExists,
		NetDriverCreateFailure,
		NetDriverListenFailure,
		ConnectionLost,
		ConnectionTimeout,
		FailureReceived,
		OutdatedClient,
		OutdatedServer,
		PendingConnectionFailure,
		NetGuidMismatch,
		NetChecksumMismatch
	};

	ENGINE_API const TCHAR* ToString(Type failure);
}

namespace ETravelFailure
{
	enum Type
	{
		NoLevel,
		LoadMapFailure,
		InvalidURL,
		PackageMissing,
		PackageVersion,
		NoDownload,
		TravelFailure,
		CheatCommands,
		PendingNetGameCreateFailure,
		CloudSaveFailure,
		ServerTravelFailure,
		ClientTravelFailure
	};

	ENGINE_API const TCHAR* ToString(Type failure);
}

/** How a new URL builds on the last one. */
UENUM()
enum ETravelType : int
{
	/** From nothing. */
	TRAVEL_Absolute,
	/** Keeps the player's own options. */
	TRAVEL_Partial,
	/** Keeps map, host and options but for those given anew. */
	TRAVEL_Relative,
	TRAVEL_MAX
};

/**
 * Where a world comes from: map, host and options ("Host:Port/Map?Key=Value?Key#Portal").
 *
 * Options keep their order, keys ignore case, and a value is everything behind the first "=", unchanged.
 */
USTRUCT()
struct ENGINE_API FURL
{
	GENERATED_BODY()

	FURL() = default;
	explicit FURL(const TCHAR* localFilename);
	FURL(const FURL* base, const TCHAR* text, ETravelType type);

	bool HasOption(const TCHAR* key) const;
	/** The value behind "Key=" (or "Key", for options without one), else `byDefault`. The answer points into this URL. */
	const TCHAR* GetOption(const TCHAR* match, const TCHAR* byDefault) const;
	/** "Key=Value" or "Key"; takes the place of an option of the same key. */
	void AddOption(const TCHAR* option);
	void RemoveOption(const TCHAR* key);
	/** "?Key=Value?Key" */
	FString GetOptions() const;

	/** A map of this machine, not another host. */
	bool IsLocalInternal() const { return Host.IsEmpty(); }
	FString ToString(bool fullyQualified = false) const;
	FString GetHostPortString() const;
	bool operator==(const FURL& other) const;

	/** Where hosts listen, unless the URL or the command line says otherwise. Who runs many programs side by side gives each another. */
	static inline int32 DefaultPort = 7777;

	UPROPERTY()
	FString Protocol;
	UPROPERTY()
	FString Host;
	UPROPERTY()
	int32 Port = DefaultPort;
	UPROPERTY()
	int32 Valid = 1;
	UPROPERTY()
	FString Map;
	UPROPERTY()
	TArray<FString> Op;
	UPROPERTY()
	FString Portal;
};
